import { MINUTE_MS } from '../../../common/durations';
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

/** Of which reminders the person was told here. It outlives a reload, as after a long sleep, and ends with the session. */
let told: Told | null = null;

function read(): Told | null {
  try {
    return JSON.parse(sessionStorage.getItem(STORED) ?? 'null');
  } catch {
    return null;
  }
}

/** Answers whether the page goes on with what it knew before a reload. */
export function beginTelling(state: RootState): boolean {
  const account = selectAccountKey(state);
  if (told?.account === account) return false;
  const kept = read();
  const isKept = kept?.account === account;
  told = isKept ? kept : { account, since: Date.now(), at: {} };
  sessionStorage.setItem(STORED, JSON.stringify(told));
  return isKept;
}

export function noteTold(reminderId: number): void {
  if (!told) return;
  told.at[reminderId] = Date.now();
  sessionStorage.setItem(STORED, JSON.stringify(told));
}

/** One that was set anew may come a second time under its id. */
export const isUntold = (reminderId: number, deliveredAt: number): boolean =>
  told !== null && deliveredAt > Math.max(told.since, (told.at[reminderId] ?? 0) + CLOCKS_DIFFER_MS);

atSessionEnd(() => {
  told = null;
  sessionStorage.removeItem(STORED);
});
