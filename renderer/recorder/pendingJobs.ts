import { log } from '../foundation/log/log';
import { persistentStorage } from '../foundation/session/persistentStorage';
import { selectAccountKey } from '../foundation/session/sessionLife';
import type { RootState } from '../foundation/store/store';

/** A task that the app must finish, even after a restart: to send a video to chats, or to upload a capture. */
export interface PendingJob {
  /**
   * The IDs of the sent messages are derived from this ID, so that no chat gets the video twice, even after a restart.
   */
  id: string;
  account: string;
  savedPath: string;
  /**
   * The chats that get the video. Empty when the capture only has to be uploaded. The `id` is then the capture's ID.
   */
  roomIds: readonly number[];
  options: Readonly<Record<string, unknown>>;
  promisedAt: number;
}

const STORED = 'recorder.promisedSends';

function readAll(): PendingJob[] {
  try {
    const stored = JSON.parse(persistentStorage.getItem(STORED) ?? '[]');
    return Array.isArray(stored) ? stored : [];
  } catch {
    return [];
  }
}

function write(sends: readonly PendingJob[]): void {
  try {
    if (sends.length > 0) persistentStorage.setItem(STORED, JSON.stringify(sends));
    else persistentStorage.removeItem(STORED);
  } catch (failure) {
    log.warn('[recorder/pendingJobs]', failure);
  }
}

/**
 * Stores a task of the current user, such as an unfinished upload. The app finishes it after a restart or at the user's
 * next sign-in.
 */
export function savePendingJob(state: RootState, send: Omit<PendingJob, 'account' | 'promisedAt'>): void {
  const account = selectAccountKey(state);
  const all = readAll();
  // Keeps the time of the first attempt when an interrupted upload continues. Otherwise, an upload that is interrupted
  // again and again would never become too old to continue.
  const promisedAt = all.find(({ id }) => id === send.id)?.promisedAt ?? Date.now();
  if (account) write([...all.filter(({ id }) => id !== send.id), { ...send, account, promisedAt }]);
}

/**
 * Deletes a task that `savePendingJob` has stored, after the task has succeeded, has failed for good, was cancelled or
 * has become too old.
 */
export const deletePendingJob = (id: string): void => write(readAll().filter((send) => send.id !== id));

export const pendingJobsOf = (state: RootState): PendingJob[] =>
  readAll().filter(({ account }) => account === selectAccountKey(state));
