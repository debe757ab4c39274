import { log } from '../foundation/log/log';
import { lastingStorage } from '../foundation/session/lastingStorage';
import { selectAccountKey } from '../foundation/session/sessionLife';
import type { RootState } from '../foundation/store/store';

/** A video that the app has promised to send to chats once it is uploaded. */
export interface PromisedSend {
  /** Id of this promise, so that no chat gets the video twice. */
  id: string;
  account: string;
  savedPath: string;
  /**
   * Empty when the capture only has to be uploaded, for example because its link was already copied. `id` is then the
   * capture's id.
   */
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

/** Stores a promise for the current user. It survives a reload, a quit and a sign-out. */
export function keepPromise(state: RootState, send: Omit<PromisedSend, 'account' | 'promisedAt'>): void {
  const account = selectAccountKey(state);
  const all = readAll();
  // A promise that a later run continues keeps its original time.
  const promisedAt = all.find(({ id }) => id === send.id)?.promisedAt ?? Date.now();
  if (account) write([...all.filter(({ id }) => id !== send.id), { ...send, account, promisedAt }]);
}

/** Deletes a promise that was kept, or of which the user knows that it failed. */
export const endPromise = (id: string): void => write(readAll().filter((send) => send.id !== id));

export const promisesTo = (state: RootState): PromisedSend[] =>
  readAll().filter(({ account }) => account === selectAccountKey(state));
