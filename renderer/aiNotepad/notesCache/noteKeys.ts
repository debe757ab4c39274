const LOCAL = 'local-';

/** True for a note that was created on this device and has no server ID yet. */
export const isLocalNoteId = (id: unknown): id is string => typeof id === 'string' && id.startsWith(LOCAL);

export function newLocalNoteId(): string {
  const random = Math.random().toString(36).slice(2, 10).padEnd(8, '0');
  return LOCAL + (globalThis.crypto?.randomUUID?.() ?? `${Date.now().toString(36)}-${random}`);
}

/**
 * Returns null for a value with a colon. A colon separates the parts of a key, so the key could otherwise look like
 * that of another user.
 */
function keyPart(value: unknown): string | null {
  if (typeof value === 'number') return Number.isFinite(value) ? String(value) : null;
  const text = typeof value === 'string' ? value.trim() : '';
  return text && !text.includes(':') ? text : null;
}

/** Null when one of the IDs is invalid. */
export function notesCacheKey(userId: unknown, id: unknown): string | null {
  const [owner, row] = [keyPart(userId), keyPart(id)];
  return owner && row ? `${owner}:${row}` : null;
}

export interface KeyRange {
  /** First key of the range, which ends before `upper`. */
  lower: string;
  upper: string;
}

export function userKeyRange(userId: unknown): KeyRange | null {
  const owner = keyPart(userId);
  // For user 4, the range contains all keys that begin with `4:`, because `;` is the character after `:`.
  return owner ? { lower: `${owner}:`, upper: `${owner};` } : null;
}
