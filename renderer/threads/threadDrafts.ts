import { DAY_MS } from '../../common/durations';
import { keptAccount } from '../composer/kept/keptDb';
import { lastingStorage } from '../foundation/session/lastingStorage';
import { isPayload } from '../server/chatAdapters/valueRules';

interface ThreadDraft {
  /** In mention markup. */
  body: string;
  /** When it was last changed. */
  at: number;
}

/** By room and root message, joined by a colon. */
export type ThreadDrafts = Record<string, ThreadDraft>;

const LONGEST_AGE_MS = 30 * DAY_MS;
const MOST_DRAFTS = 50;

export const threadDraftsKey = (account: string | number): string => `threadDrafts:${account}`;

/** Another company gives the same numbers to its people. */
const ownKey = (userId: string | number): string => threadDraftsKey(keptAccount() ?? userId);

function isFresh(draft: unknown, now: number): draft is ThreadDraft {
  if (!isPayload(draft)) return false;
  const { body, at } = draft;
  return typeof body === 'string' && body !== '' && Number.isFinite(at) && now - (at as number) <= LONGEST_AGE_MS;
}

function readStored(key: string, now: number): ThreadDrafts {
  try {
    const stored: unknown = JSON.parse(lastingStorage.getItem(key) ?? '{}');
    if (!isPayload(stored)) return {};
    const fresh = Object.entries(stored).filter((entry): entry is [string, ThreadDraft] => isFresh(entry[1], now));
    return Object.fromEntries(fresh.map(([place, { body, at }]) => [place, { body, at }]));
  } catch {
    return {};
  }
}

export function readThreadDrafts(userId: string | number, now: number): ThreadDrafts {
  const own = readStored(ownKey(userId), now);
  // An earlier version named them by the number alone: whoever reads them first has them.
  const formerKey = threadDraftsKey(userId);
  if (formerKey === ownKey(userId) || lastingStorage.getItem(formerKey) === null) return own;
  const all = { ...readStored(formerKey, now), ...own };
  lastingStorage.removeItem(formerKey);
  storeDrafts(userId, all);
  return all;
}

/** A blank body deletes the draft. */
export function writeThreadDraft(userId: string | number | null | undefined, draftKey: string, body: string): void {
  if (userId === null || userId === undefined || userId === '') return;
  const now = Date.now();
  const { [draftKey]: known, ...others } = readThreadDrafts(userId, now);
  const isBlank = body.trim() === '';
  if (isBlank && !known) return;
  storeDrafts(userId, isBlank ? others : { ...others, [draftKey]: { body, at: now } });
}

function storeDrafts(userId: string | number, drafts: ThreadDrafts): void {
  const newest = Object.entries(drafts)
    .toSorted(([, a], [, b]) => b.at - a.at)
    .slice(0, MOST_DRAFTS);
  try {
    if (newest.length === 0) lastingStorage.removeItem(ownKey(userId));
    else lastingStorage.setItem(ownKey(userId), JSON.stringify(Object.fromEntries(newest)));
  } catch {
    // Without storage the reply stands only in its box.
  }
}
