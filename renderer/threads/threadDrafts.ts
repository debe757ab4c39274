import { DAY_MS } from '../../common/durations';
import { persistentStorage } from '../foundation/session/persistentStorage';
import { isPayload } from '../server/chatAdapters/valueRules';

interface ThreadDraft {
  /** The text, with mentions as markup. */
  body: string;
  /** Milliseconds since 1970 at which the draft was last changed. */
  at: number;
}

/** Keyed by room ID and the ID of the thread's first message, for example 5:21. */
export type ThreadDrafts = Record<string, ThreadDraft>;

const LONGEST_AGE_MS = 30 * DAY_MS;
const MOST_DRAFTS = 50;

/**
 * Returns the local storage key for an account's drafts. `account` contains the company, because two companies can use
 * the same user ID.
 */
export const threadDraftsKey = (account: string | null): string => `threadDrafts:${account}`;

function isFresh(draft: unknown, now: number): draft is ThreadDraft {
  if (!isPayload(draft)) return false;
  const { body, at } = draft;
  return typeof body === 'string' && body !== '' && Number.isFinite(at) && now - (at as number) <= LONGEST_AGE_MS;
}

export function readThreadDrafts(account: string | null, now: number): ThreadDrafts {
  try {
    const stored: unknown = JSON.parse(persistentStorage.getItem(threadDraftsKey(account)) ?? '{}');
    if (!isPayload(stored)) return {};
    const fresh = Object.entries(stored).filter((entry): entry is [string, ThreadDraft] => isFresh(entry[1], now));
    return Object.fromEntries(fresh.map(([place, { body, at }]) => [place, { body, at }]));
  } catch {
    return {};
  }
}

/** Saves the draft of a reply. An empty text deletes it. */
export function writeThreadDraft(account: string | null, draftKey: string, body: string): void {
  if (!account) return;
  const now = Date.now();
  const { [draftKey]: known, ...others } = readThreadDrafts(account, now);
  const isBlank = body.trim() === '';
  if (isBlank && !known) return;
  storeDrafts(account, isBlank ? others : { ...others, [draftKey]: { body, at: now } });
}

function storeDrafts(account: string, drafts: ThreadDrafts): void {
  const newest = Object.entries(drafts)
    .toSorted(([, a], [, b]) => b.at - a.at)
    .slice(0, MOST_DRAFTS);
  try {
    if (newest.length === 0) persistentStorage.removeItem(threadDraftsKey(account));
    else persistentStorage.setItem(threadDraftsKey(account), JSON.stringify(Object.fromEntries(newest)));
  } catch {
    // If local storage is full, the text is still in the reply box.
  }
}
