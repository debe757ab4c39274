/** The note that this page shows alone, when it is the page of such a window. */
export function noteWindowIdFromLocation(query: string = globalThis.location?.search ?? ''): string | null {
  const id = new URLSearchParams(query).get('noteWindow') ?? '';
  return /^[\w-]{1,64}$/.test(id) ? id : null;
}

let keptOnTop = false;

/** As the host last confirmed it: the views that show it come and go. */
export const noteWindowKeptOnTop = (): boolean => keptOnTop;

export function rememberNoteWindowKeptOnTop(isKept: boolean): void {
  keptOnTop = isKept;
}
