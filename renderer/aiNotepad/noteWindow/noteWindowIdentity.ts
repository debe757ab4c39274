/** Returns the ID of the note if this page is a note window, otherwise null. */
export function noteWindowIdFromLocation(query: string = globalThis.location?.search ?? ''): string | null {
  const id = new URLSearchParams(query).get('noteWindow') ?? '';
  return /^[\w-]{1,64}$/.test(id) ? id : null;
}

let keptOnTop = false;

/**
 * True when this note window stays above other windows. Stored outside React, because the header with this setting is
 * sometimes removed.
 */
export const noteWindowKeptOnTop = (): boolean => keptOnTop;

export function rememberNoteWindowKeptOnTop(isKept: boolean): void {
  keptOnTop = isKept;
}
