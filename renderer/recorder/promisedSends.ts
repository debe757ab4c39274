import { log } from '../foundation/log/log';
import { lastingStorage } from '../foundation/session/lastingStorage';
import { selectAccountKey } from '../foundation/session/sessionLife';
import type { RootState } from '../foundation/store/store';

/**
 * Something that the app has promised to do, even after a restart: to send a video to chats once it is uploaded, or to
 * finish the upload of a capture.
 */
export interface PromisedSend {
  /**
   * The IDs of the sent messages are derived from this ID, so that no chat gets the video twice, even after a restart.
   */
  id: string;
  account: string;
  savedPath: string;
  /**
   * The chats that get the video. Empty when a capture only has to be uploaded, for example because its link was
   * already copied. In this case, the `id` of this entry is the capture's ID.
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

/**
 * Stores what the app has promised to send or upload for the current user. The entry survives a reload, a quit and a
 * sign-out.
 */
export function keepPromise(state: RootState, send: Omit<PromisedSend, 'account' | 'promisedAt'>): void {
  const account = selectAccountKey(state);
  const all = readAll();
  // If an interrupted upload continues after a restart, its entry keeps the original time. Otherwise, an upload that is
  // interrupted again and again would never become too old.
  const promisedAt = all.find(({ id }) => id === send.id)?.promisedAt ?? Date.now();
  if (account) write([...all.filter(({ id }) => id !== send.id), { ...send, account, promisedAt }]);
}

/**
 * Deletes the entry of an upload or a message that has succeeded or was cancelled, or whose failure was reported to the
 * user.
 */
export const endPromise = (id: string): void => write(readAll().filter((send) => send.id !== id));

export const promisesTo = (state: RootState): PromisedSend[] =>
  readAll().filter(({ account }) => account === selectAccountKey(state));
