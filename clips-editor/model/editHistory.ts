/**
 * Keeps undo and redo steps as plain data. Each function returns a new history and leaves the
 * given one unchanged. `past` ends with the latest step, and `future` starts with the next one to
 * redo.
 */
export interface EditHistory<Document> {
  past: readonly Document[];
  present: Document;
  future: readonly Document[];
}

/** Makes `next` the current document. An undo restores the previous one. */
export function pushHistory<Document>({ past, present }: EditHistory<Document>, next: Document): EditHistory<Document> {
  return { past: [...past, present], present: next, future: [] };
}

/**
 * Returns null if `past` is empty, so the caller must keep its present history then.
 */
export function undoHistory<Document>({ past, present, future }: EditHistory<Document>): EditHistory<Document> | null {
  const [last] = past.slice(-1);
  return last === undefined ? null : { past: past.slice(0, -1), present: last, future: [present, ...future] };
}

export function redoHistory<Document>({ past, present, future }: EditHistory<Document>): EditHistory<Document> | null {
  const [next, ...rest] = future;
  return next === undefined ? null : { past: [...past, present], present: next, future: rest };
}
