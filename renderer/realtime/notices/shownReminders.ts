import { MINUTE_MS } from '../../../common/durations';
import { persistentStorage } from '../../foundation/session/persistentStorage';
import { atSessionEnd, selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

/** Milliseconds by which the clock of this computer can differ from the server's. */
const CLOCKS_DIFFER_MS = 5 * MINUTE_MS;
const STORED = 'toldReminders';

interface ShownReminders {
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
let shown: ShownReminders | null = null;

const storages = [sessionStorage, persistentStorage];

function save(): void {
  for (const storage of storages) storage.setItem(STORED, JSON.stringify(shown));
}

function parse(text: string | null, account: string | null): ShownReminders | null {
  try {
    const kept: ShownReminders | null = JSON.parse(text ?? 'null');
    return kept?.account === account ? kept : null;
  } catch {
    return null;
  }
}

/**
 * Returns the stored list of reminders that were already shown. After a restart of the app, `since` excludes reminders
 * from earlier days.
 */
function loadSaved(account: string | null): ShownReminders | null {
  const reloaded = parse(sessionStorage.getItem(STORED), account);
  if (reloaded) return reloaded;
  const closed = parse(persistentStorage.getItem(STORED), account);
  return closed && { ...closed, since: Math.max(closed.since, new Date().setHours(0, 0, 0, 0)) };
}

/**
 * Loads the list of reminders that were already shown. Returns true if the user may have missed reminders since the
 * list was saved.
 */
export function loadShownReminders(state: RootState): boolean {
  const account = selectAccountKey(state);
  if (shown?.account === account) return false;
  const kept = loadSaved(account);
  shown = kept ?? { account, since: Date.now(), at: {} };
  save();
  return kept !== null;
}

export function markReminderShown(reminderId: number): void {
  if (!shown) return;
  shown.at[reminderId] = Date.now();
  save();
}

/**
 * True when a missed reminder must still be shown. Compares the times too, because a reminder that the user sets again
 * can keep its ID.
 */
export const isReminderMissed = (reminderId: number, deliveredAt: number): boolean =>
  shown !== null && deliveredAt > Math.max(shown.since, (shown.at[reminderId] ?? 0) + CLOCKS_DIFFER_MS);

atSessionEnd(() => {
  shown = null;
  for (const storage of storages) storage.removeItem(STORED);
});
