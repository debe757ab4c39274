import { MINUTE_MS } from '../../../common/durations';
import { lastingStorage } from '../../foundation/session/lastingStorage';
import { atSessionEnd, selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

/** Milliseconds by which the clocks of the server and of this computer may differ. */
const CLOCKS_DIFFER_MS = 5 * MINUTE_MS;
const STORED = 'toldReminders';

interface Told {
  account: string | null;
  /** Reminders that were delivered before this time are ignored. */
  since: number;
  /** When the user was notified of each reminder. Keyed by reminder ID. */
  at: Record<string, number>;
}

/**
 * The reminders that were shown on this device. They are stored until the sign-out, so that a restart doesn't show them
 * again.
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
 * Returns the stored list of reminders that were shown before. After a reload of the page, all missed reminders will
 * still be shown. After a restart of the app, only the missed reminders of today will be shown.
 */
function readKept(account: string | null): Told | null {
  const reloaded = parse(sessionStorage.getItem(STORED), account);
  if (reloaded) return reloaded;
  const closed = parse(lastingStorage.getItem(STORED), account);
  return closed && { ...closed, since: Math.max(closed.since, new Date().setHours(0, 0, 0, 0)) };
}

/**
 * Loads which reminders were shown before. Returns true when reminders may have been missed since the page was last
 * open.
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
 * True when the reminder must still be shown. The delivery time counts too, because a reminder that was set again may
 * have the same ID.
 */
export const isUntold = (reminderId: number, deliveredAt: number): boolean =>
  told !== null && deliveredAt > Math.max(told.since, (told.at[reminderId] ?? 0) + CLOCKS_DIFFER_MS);

atSessionEnd(() => {
  told = null;
  for (const storage of storages) storage.removeItem(STORED);
});
