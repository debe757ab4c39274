import { DAY_MS } from '../../common/durations';
import { lastingStorage } from '../foundation/session/lastingStorage';
import { isPayload } from '../server/chatAdapters/valueRules';

interface ThreadDraft {
  /** In mention markup. */
  body: string;
  /** When it was last changed. */
  at: number;
  /** Of a room that the person is no longer in. */
  leftRoom?: string;
}

/** By room and root message, joined by a colon. */
export type ThreadDrafts = Record<string, ThreadDraft>;

const LONGEST_AGE_MS = 30 * DAY_MS;
const MOST_DRAFTS = 50;

export const threadDraftsKey = (userId: string | number): string => `threadDrafts:${userId}`;

function isFresh(draft: unknown, now: number): draft is ThreadDraft {
  if (!isPayload(draft)) return false;
  const { body, at } = draft;
  return typeof body === 'string' && body !== '' && Number.isFinite(at) && now - (at as number) <= LONGEST_AGE_MS;
}

export function readThreadDrafts(userId: string | number, now: number): ThreadDrafts {
  try {
    const stored: unknown = JSON.parse(lastingStorage.getItem(threadDraftsKey(userId)) ?? '{}');
    if (!isPayload(stored)) return {};
    const fresh = Object.entries(stored).filter((entry): entry is [string, ThreadDraft] => isFresh(entry[1], now));
    return Object.fromEntries(
      fresh.map(([key, { body, at, leftRoom }]) => [
        key,
        { body, at, ...(typeof leftRoom === 'string' && { leftRoom }) },
      ]),
    );
  } catch {
    return {};
  }
}

/** A blank body deletes the draft. */
export function writeThreadDraft(userId: string | number | null | undefined, draftKey: string, body: string): void {
  if (userId === null || userId === undefined || userId === '') return;
  const now = Date.now();
  const { [draftKey]: known, ...others } = readThreadDrafts(userId, now);
  const isBlank = body.trim() === '';
  if (isBlank && !known) return;
  storeDrafts(userId, isBlank ? others : { ...others, [draftKey]: { ...known, body, at: now } });
}

/** What was being written in a room when the person was taken out of it; it is given back once. */
export function takeDraftOfLeftRoom(userId: string | number, roomId: number): string | undefined {
  const place = `${roomId}:0`;
  const { [place]: draft, ...others } = readThreadDrafts(userId, Date.now());
  if (draft) storeDrafts(userId, others);
  return draft?.body;
}

interface LeftRoom {
  roomId: number;
  name: string;
  /** What was being written in the room itself, in mention markup. */
  body: string;
}

/** Everything that was begun in a room stays the person's when they are taken out of it. */
export function keepDraftsOfLeftRoom(userId: string | number, { roomId, name: leftRoom, body }: LeftRoom): boolean {
  const at = Date.now();
  const ofRoom = `${roomId}:`;
  const written = body.trim() ? { [`${ofRoom}0`]: { body, at } } : {};
  const drafts = Object.entries({ ...readThreadDrafts(userId, at), ...written });
  const isLeft = ([place]: [string, ThreadDraft]) => place.startsWith(ofRoom);
  if (!drafts.some(isLeft)) return false;
  storeDrafts(
    userId,
    Object.fromEntries(drafts.map((entry) => (isLeft(entry) ? [entry[0], { ...entry[1], leftRoom }] : entry))),
  );
  return true;
}

function storeDrafts(userId: string | number, drafts: ThreadDrafts): void {
  const newest = Object.entries(drafts)
    .toSorted(([, a], [, b]) => b.at - a.at)
    .slice(0, MOST_DRAFTS);
  try {
    if (newest.length === 0) lastingStorage.removeItem(threadDraftsKey(userId));
    else lastingStorage.setItem(threadDraftsKey(userId), JSON.stringify(Object.fromEntries(newest)));
  } catch {
    // Without storage the reply stands only in its box.
  }
}
