const STORAGE_KEY = 'chatServerDraftDigests';
const MOST_ROOMS = 300;

type Digests = Record<string, string>;

/** Returns a short hash, which identifies a draft without storing its text. */
export function draftDigest(body: string): string {
  let hash = 2_166_136_261;
  for (let index = 0; index < body.length; index += 1) {
    hash = Math.imul(hash ^ body.charCodeAt(index), 16_777_619);
  }
  return `${body.length}:${(hash >>> 0).toString(16)}`;
}

function readAll(): Record<string, Digests> {
  try {
    const stored = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}');
    return typeof stored === 'object' && stored !== null ? stored : {};
  } catch {
    return {};
  }
}

/** Returns the stored hash of the last draft that the server had for a room. Null when there is none. */
export const storedDigest = (account: string, roomId: number): string | null =>
  readAll()[account]?.[String(roomId)] ?? null;

export function storeDigest(account: string, roomId: number, body: string): void {
  const all = readAll();
  const { [String(roomId)]: _former, ...digests } = all[account] ?? {};
  if (body) digests[String(roomId)] = draftDigest(body);
  const rooms = Object.entries(digests);
  all[account] = Object.fromEntries(rooms.slice(Math.max(rooms.length - MOST_ROOMS, 0)));
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify(all));
  } catch {
    // Local storage is full or blocked. At worst, a draft that was already sent from another device appears here once
    // more.
  }
}
