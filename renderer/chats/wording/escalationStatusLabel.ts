/*
 * Builds the texts about the backup person of an important message. The status label checks the
 * most specific case first: a pending escalation with a known time, then the states with a fixed
 * text, and finally all others, which are worded as a completed notification.
 */
import { describeWhen, formatUntilTime, whenText } from '../../foundation/dates/whenLabels';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { Escalation, EscalationState } from '../../server/chatAdapters/records';

/**
 * A state without an entry here is shown as if the backup person had been told, so a new state in
 * which that didn't happen needs one.
 */
const notNotifiedKeys: Partial<Record<EscalationState, string>> = {
  pending: 'chat_escalation_pending',
  expired: 'chat_escalation_expired',
  everyone_confirmed: 'chat_escalation_everyone_confirmed',
  not_delivered: 'chat_escalation_not_delivered',
  barred: 'chat_escalation_barred',
};

/**
 * Returns a text that says whether the backup person of an important message was notified. This happens if recipients
 * don't confirm the message in time.
 */
export function escalationStatusLabel(
  { state, backupName, escalateAt, escalatedAt, pendingCount }: Escalation,
  now = Date.now(),
): string {
  const name = backupName || translator.__('chat_your_backup');
  if (state === 'pending' && escalateAt) {
    return fillTemplate('chat_escalation_pending_at', { name, time: formatUntilTime(escalateAt, now) });
  }
  const untoldKey = notNotifiedKeys[state];
  if (untoldKey) return fillTemplate(untoldKey, { name });
  const when = whenText(escalatedAt ? describeWhen(escalatedAt, now, now) : { kind: 'same', time: '', day: '' });
  const key = pendingCount === 1 ? 'chat_escalation_told_one' : 'chat_escalation_told_n';
  return fillTemplate(key, { name, when, count: pendingCount ?? 0 });
}

/**
 * Keyed by minutes. Any other number, such as 90, gets the text for one day.
 */
const waitKeys: Record<number, string> = { 60: 'chat_wait_1_hour', 120: 'chat_wait_2_hours', 240: 'chat_wait_4_hours' };

export const backupWaitLabel = (minutes: number): string => translator.__(waitKeys[minutes] ?? 'chat_wait_1_day');

/**
 * Uses only the first word of the name. A blank name gives an empty string here, which selects the
 * general wording.
 */
export const dontTellLabel = (name: string | null | undefined): string =>
  fillTemplate('chat_dont_tell', { name: name?.trim().split(/\s+/)[0] || translator.__('chat_your_backup') });
