/*
 * Words one combined line of notices from their count and the times of the first and last.
 */
import { DateTime } from '../../foundation/dates/DateTime';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import type { MemberUpdateFold } from './memberUpdates';

export function memberUpdatesLabel({ count, from, to }: Pick<MemberUpdateFold, 'count' | 'from' | 'to'>): string {
  const start = new DateTime(from ?? undefined);
  const end = new DateTime(to ?? undefined);
  // A missing time on either side counts as one day, so a range never has an unknown end.
  const isOneDay = from === null || to === null || start.isSameDay(end);
  const dates = isOneDay
    ? start.showDate()
    : fillTemplate('chat_date_range', { from: start.showDate(), to: end.showDate() });
  return fillTemplate('chat_member_updates', { count, dates });
}
