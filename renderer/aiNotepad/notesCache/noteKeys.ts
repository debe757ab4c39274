const LOCAL = 'local-';

/** The note was made on this device, and the server has no id for it yet. */
export const isLocalNoteId = (id: unknown): id is string => typeof id === 'string' && id.startsWith(LOCAL);

export function newLocalNoteId(): string {
  const random = Math.random().toString(36).slice(2, 10).padEnd(8, '0');
  return LOCAL + (globalThis.crypto?.randomUUID?.() ?? `${Date.now().toString(36)}-${random}`);
}

/** A part with the separator in it could lead to another person's rows. */
function keyPart(value: unknown): string | null {
  if (typeof value === 'number') return Number.isFinite(value) ? String(value) : null;
  const text = typeof value === 'string' ? value.trim() : '';
  return text && !text.includes(':') ? text : null;
}

/** Null for what can't have a row. */
export function notesCacheKey(userId: unknown, id: unknown): string | null {
  const [owner, row] = [keyPart(userId), keyPart(id)];
  return owner && row ? `${owner}:${row}` : null;
}

export interface KeyRange {
  /** Belongs to the range; `upper` doesn't. */
  lower: string;
  upper: string;
}

/** All rows of one person. */
export function userKeyRange(userId: unknown): KeyRange | null {
  const owner = keyPart(userId);
  // The character after the separator: so the rows of 42 are none of 4's.
  return owner ? { lower: `${owner}:`, upper: `${owner};` } : null;
}
