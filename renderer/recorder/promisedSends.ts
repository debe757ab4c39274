import { log } from '../foundation/log/log';
import { lastingStorage } from '../foundation/session/lastingStorage';
import { selectAccountKey } from '../foundation/session/sessionLife';
import type { RootState } from '../foundation/store/store';

/** A film that goes to chats as soon as it is uploaded, as its person was told. */
export interface PromisedSend {
  /** Of this one, so that a chat which has it already doesn't get it twice. */
  id: string;
  account: string;
  savedPath: string;
  /** None for a capture whose link was copied before its upload had ended; `id` is then the capture's. */
  roomIds: readonly number[];
  options: Readonly<Record<string, unknown>>;
  promisedAt: number;
}

const STORED = 'recorder.promisedSends';

function readAll(): PromisedSend[] {
  try {
    const stored = JSON.parse(lastingStorage.getItem(STORED) ?? '[]');
    return Array.isArray(stored) ? stored : [];
  } catch {
    return [];
  }
}

function write(sends: readonly PromisedSend[]): void {
  try {
    if (sends.length > 0) lastingStorage.setItem(STORED, JSON.stringify(sends));
    else lastingStorage.removeItem(STORED);
  } catch (failure) {
    log.warn('[recorder/promisedSends]', failure);
  }
}

/** From here on the promise outlives the page, a quit and a sign-out, for the person who got it. */
export function keepPromise(state: RootState, send: Omit<PromisedSend, 'account' | 'promisedAt'>): void {
  const account = selectAccountKey(state);
  const all = readAll();
  // One that a later run goes on with is as old as it was.
  const promisedAt = all.find(({ id }) => id === send.id)?.promisedAt ?? Date.now();
  if (account) write([...all.filter(({ id }) => id !== send.id), { ...send, account, promisedAt }]);
}

/** Ends a promise that was kept, or of which the person knows that it can't be. */
export const endPromise = (id: string): void => write(readAll().filter((send) => send.id !== id));

export const promisesTo = (state: RootState): PromisedSend[] =>
  readAll().filter(({ account }) => account === selectAccountKey(state));
