import { log } from '../../foundation/log/log';
import { lastingStorage } from '../../foundation/session/lastingStorage';

/** What was read before the page ended, and the server may not know: room and message, by account. */
const storageKey = (account: string) => `untoldReads:${account}`;

type KeptReads = readonly (readonly [room: string, seenServerId: number])[];

export function keepReads(account: string, reads: KeptReads): void {
  try {
    if (reads.length > 0) lastingStorage.setItem(storageKey(account), JSON.stringify(reads));
    else lastingStorage.removeItem(storageKey(account));
  } catch (failure) {
    log.warn('[reading/keptReads]', failure);
  }
}

/** Gives the kept reads once. */
export function takeKeptReads(account: string): KeptReads {
  try {
    const kept: unknown = JSON.parse(lastingStorage.getItem(storageKey(account)) ?? '[]');
    lastingStorage.removeItem(storageKey(account));
    return Array.isArray(kept) ? kept.filter((read) => Array.isArray(read) && Number(read[1]) > 0) : [];
  } catch (failure) {
    log.warn('[reading/keptReads]', failure);
    return [];
  }
}
