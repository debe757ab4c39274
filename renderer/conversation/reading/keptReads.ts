import { log } from '../../foundation/log/log';
import { lastingStorage } from '../../foundation/session/lastingStorage';
import { atSessionEnd, selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import { recordOf, roomReadState } from './roomReadState';

/**
 * A window that closes, or is killed, ends its requests. What was read and the server may not know is kept on the machine,
 * by account, and the next start tells it.
 */
const storageKey = (account: string) => `untoldReads:${account}`;

type KeptReads = readonly (readonly [room: string, seenServerId: number])[];

/** Whose reads `roomReadState` has. */
let account: string | null = null;
/** Those that the last run kept are among them. Until then they stay kept. */
let hasKeptReads = false;

export function noteReader(state: RootState): void {
  account = selectAccountKey(state);
}

/** Gives the kept reads once. */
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

/** Runs whenever a read begins to wait, or has been told. */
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

/** Those of the last run wait to be told again. The page must know by then what has come since. */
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
  // The page goes on, and what it is telling arrives.
  for (const record of roomReadState.values()) record.telling = 0;
  keepUntoldReads();
  roomReadState.clear();
  account = null;
  hasKeptReads = false;
});
