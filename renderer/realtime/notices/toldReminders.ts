import { MINUTE_MS } from '../../../common/durations';
import { lastingStorage } from '../../foundation/session/lastingStorage';
import { atSessionEnd, selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

/** The server's clock may be ahead of this machine's. */
const CLOCKS_DIFFER_MS = 5 * MINUTE_MS;
const STORED = 'toldReminders';

interface Told {
  account: string | null;
  /** What was delivered earlier was told elsewhere, or to nobody. */
  since: number;
  /** When the person was told of each reminder. */
  at: Record<string, number>;
}

/** Of which reminders the person was told here. It outlives the client, and ends with the session. */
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

/** After a reload, as after a long sleep, nothing is too old; after a new start only what fell due today is of use. */
function readKept(account: string | null): Told | null {
  const reloaded = parse(sessionStorage.getItem(STORED), account);
  if (reloaded) return reloaded;
  const closed = parse(lastingStorage.getItem(STORED), account);
  return closed && { ...closed, since: Math.max(closed.since, new Date().setHours(0, 0, 0, 0)) };
}

/** Answers whether reminders may have fallen due since the page was last there. */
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

/** One that was set anew may come a second time under its id. */
export const isUntold = (reminderId: number, deliveredAt: number): boolean =>
  told !== null && deliveredAt > Math.max(told.since, (told.at[reminderId] ?? 0) + CLOCKS_DIFFER_MS);

atSessionEnd(() => {
  told = null;
  for (const storage of storages) storage.removeItem(STORED);
});
