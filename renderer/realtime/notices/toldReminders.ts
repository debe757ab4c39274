import { MINUTE_MS } from '../../../common/durations';
import { lastingStorage } from '../../foundation/session/lastingStorage';
import { atSessionEnd, selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

/** Milliseconds by which the clock of this computer can differ from the server's. */
const CLOCKS_DIFFER_MS = 5 * MINUTE_MS;
const STORED = 'toldReminders';

interface Told {
  account: string | null;
  /** Reminders that were due before this time aren't shown as missed. */
  since: number;
  /** When the user was notified of each reminder. Keyed by reminder ID. */
  at: Record<string, number>;
}

/**
 * The reminders that were shown on this device. They are stored until the sign-out, so that they aren't shown again
 * after a restart.
 */
let told: Told | null = null;

const storages = [sessionStorage, lastingStorage];

function keep(): void {
  for (const storage of storages) storage.setItem(STORED, JSON.stringify(told));
}

function parse(text: string | null, account: string | null): Told | null {
  try {
    const kept: Told | null = JSON.parse(text ?? 'null');
    return kept?.account === account ? kept : null;
  } catch {
    return null;
  }
}

/**
 * Returns the stored list of reminders that were already shown. After a restart of the app, `since` excludes reminders
 * from earlier days.
 */
function readKept(account: string | null): Told | null {
  const reloaded = parse(sessionStorage.getItem(STORED), account);
  if (reloaded) return reloaded;
  const closed = parse(lastingStorage.getItem(STORED), account);
  return closed && { ...closed, since: Math.max(closed.since, new Date().setHours(0, 0, 0, 0)) };
}

/**
 * Loads the list of reminders that were already shown. Returns true if the user may have missed reminders since the
 * list was saved.
 */
export function beginTelling(state: RootState): boolean {
  const account = selectAccountKey(state);
  if (told?.account === account) return false;
  const kept = readKept(account);
  told = kept ?? { account, since: Date.now(), at: {} };
  keep();
  return kept !== null;
}

export function noteTold(reminderId: number): void {
  if (!told) return;
  told.at[reminderId] = Date.now();
  keep();
}

/**
 * True when a missed reminder must still be shown. Compares the times too, because a reminder that the user sets again
 * can keep its ID.
 */
export const isUntold = (reminderId: number, deliveredAt: number): boolean =>
  told !== null && deliveredAt > Math.max(told.since, (told.at[reminderId] ?? 0) + CLOCKS_DIFFER_MS);

atSessionEnd(() => {
  told = null;
  for (const storage of storages) storage.removeItem(STORED);
});
