import { log } from '../../foundation/log/log';
import { lastingStorage } from '../../foundation/session/lastingStorage';
import { atSessionEnd, selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import { recordOf, roomReadState } from './roomReadState';

/**
 * When a window closes or crashes, its requests are cancelled. Read marks that the server may not have received are
 * stored for each account, and sent again at the next start.
 */
const storageKey = (account: string) => `untoldReads:${account}`;

type KeptReads = readonly (readonly [room: string, seenServerId: number])[];

/** The account to which `roomReadState` belongs. */
let account: string | null = null;
/** True when `roomReadState` contains the stored read marks of the last run. Until then they stay in the storage. */
let hasKeptReads = false;

export function noteReader(state: RootState): void {
  account = selectAccountKey(state);
}

/** Returns the stored read marks and deletes them from the storage. */
function takeKeptReads(): KeptReads {
  const key = storageKey(account ?? '');
  try {
    const kept: unknown = JSON.parse(lastingStorage.getItem(key) ?? '[]');
    lastingStorage.removeItem(key);
    return Array.isArray(kept) ? kept.filter((read) => Array.isArray(read) && Number(read[1]) > 0) : [];
  } catch (failure) {
    log.warn('[reading/keptReads]', failure);
    return [];
  }
}

/** Called when a read mark begins to wait and when it has been sent. */
export function keepUntoldReads(): void {
  if (!account) return;
  const untold = new Map(hasKeptReads ? [] : takeKeptReads());
  for (const [room, { dirty, telling, seenServerId }] of roomReadState) {
    if (dirty || telling > 0) untold.set(room, seenServerId);
  }
  const key = storageKey(account);
  try {
    if (untold.size > 0) lastingStorage.setItem(key, JSON.stringify([...untold]));
    else lastingStorage.removeItem(key);
  } catch (failure) {
    log.warn('[reading/keptReads]', failure);
  }
}

/**
 * Loads the read marks of the last run, so that they are sent again. The app must already know which messages have
 * arrived since.
 */
export function resumeKeptReads(state: RootState): void {
  noteReader(state);
  for (const [room, seenServerId] of takeKeptReads()) {
    const record = recordOf(room);
    if (seenServerId > record.seenServerId) Object.assign(record, { seenServerId, dirty: true });
  }
  hasKeptReads = true;
}

globalThis.addEventListener?.('pagehide', keepUntoldReads);
atSessionEnd(() => {
  // The page stays open, so running requests still reach the server.
  for (const record of roomReadState.values()) record.telling = 0;
  keepUntoldReads();
  roomReadState.clear();
  account = null;
  hasKeptReads = false;
});
