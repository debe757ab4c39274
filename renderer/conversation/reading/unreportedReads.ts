import { log } from '../../foundation/log/log';
import { persistentStorage } from '../../foundation/session/persistentStorage';
import { atSessionEnd, selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import { recordOf, roomReadState } from './roomReadState';

/**
 * When a window closes or crashes, its requests are cancelled. So the server may not learn which rooms were read. These
 * rooms are saved for each account, and reported after the next start.
 */
const storageKey = (account: string) => `untoldReads:${account}`;

type SavedReads = readonly (readonly [room: string, seenServerId: number])[];

/** The account whose rooms are in `roomReadState`. */
let account: string | null = null;
/** True when the rooms in local storage were added to `roomReadState`. Until then, they must not be overwritten. */
let hasLoadedReads = false;

export function recordReaderAccount(state: RootState): void {
  account = selectAccountKey(state);
}

/** Returns the saved rooms, and deletes them from local storage. */
function takeSavedReads(): SavedReads {
  const key = storageKey(account ?? '');
  try {
    const kept: unknown = JSON.parse(persistentStorage.getItem(key) ?? '[]');
    persistentStorage.removeItem(key);
    return Array.isArray(kept) ? kept.filter((read) => Array.isArray(read) && Number(read[1]) > 0) : [];
  } catch (failure) {
    log.warn('[reading/unreportedReads]', failure);
    return [];
  }
}

/** Saves the rooms that the user has read, if the server doesn't know this yet. */
export function saveUnreportedReads(): void {
  if (!account) return;
  const untold = new Map(hasLoadedReads ? [] : takeSavedReads());
  for (const [room, { dirty, telling, seenServerId }] of roomReadState) {
    if (dirty || telling > 0) untold.set(room, seenServerId);
  }
  const key = storageKey(account);
  try {
    if (untold.size > 0) persistentStorage.setItem(key, JSON.stringify([...untold]));
    else persistentStorage.removeItem(key);
  } catch (failure) {
    log.warn('[reading/unreportedReads]', failure);
  }
}

/**
 * Adds the saved rooms to `roomReadState`, so that `flushAllReads` reports them as read. The chat list must be loaded
 * first, because it shows which rooms have new messages. These aren't reported.
 */
export function restoreUnreportedReads(state: RootState): void {
  recordReaderAccount(state);
  for (const [room, seenServerId] of takeSavedReads()) {
    const record = recordOf(room);
    if (seenServerId > record.seenServerId) Object.assign(record, { seenServerId, dirty: true });
  }
  hasLoadedReads = true;
}

globalThis.addEventListener?.('pagehide', saveUnreportedReads);
atSessionEnd(() => {
  // After a sign-out, the page stays open, and running requests still reach the server. So the rooms that they report
  // as read needn't be saved for the next start.
  for (const record of roomReadState.values()) record.telling = 0;
  saveUnreportedReads();
  roomReadState.clear();
  account = null;
  hasLoadedReads = false;
});
