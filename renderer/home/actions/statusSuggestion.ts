import { DAY_MS, MINUTE_MS } from '../../../common/durations';
import { getUserTimeZone, resolveTimeZone } from '../../foundation/dates/timeZones';
import { instantOfClock } from '../../foundation/dates/zonedClock';
import { translateFormat } from '../../foundation/text/translateFormat';
import type { OwnStatus } from '../../server/chatAdapters/records';
import type { YouAnswer } from '../homeSchemas';
import { daysOffLabel, zonedDayNumber } from '../rules/todayLabels';
import type { ScheduleView } from '../todayModel';

const MOST_WORKING_DAYS = 2;
/** The server rejects a Do Not Disturb time of a week or more. */
const LONGEST_PAUSE_MS = 7 * DAY_MS - 60_000;

export type SuggestedStatus =
  { kind: 'leave'; text: string; expiresAt: string; dndUntil: string } | { kind: 'stale'; text: string };

interface Known {
  own: OwnStatus | null;
  schedule: ScheduleView | null;
  you: YouAnswer | null;
  now: number;
}

const dayOf = (date: string): number => Date.parse(`${date}T00:00:00Z`);

/** True when a date is at most two working days ahead. */
function isNear(date: string, today: string): boolean {
  let workingDays = 0;
  for (let day = dayOf(today) + DAY_MS; day <= dayOf(date) && workingDays <= MOST_WORKING_DAYS; day += DAY_MS) {
    if (![0, 6].includes(new Date(day).getUTCDay())) workingDays += 1;
  }
  return workingDays <= MOST_WORKING_DAYS;
}

function beforeLeave({ own, schedule, you, now }: Known): SuggestedStatus | null {
  const leave = you?.time_off?.next_approved;
  const today = schedule?.date;
  if (!leave || !today || !own || own.outOfOffice) return null;
  const { start_date: start, end_date: end } = leave;
  if (!(dayOf(start) > dayOf(today)) || !isNear(start, today)) return null;
  const isSet = Boolean(own.text) && (own.expiresAt ?? 0) >= dayOf(end);
  // In UTC, the last day of a leave in Auckland would end at noon of the next day, when the user is already back.
  const zone = resolveTimeZone(schedule.zone) ?? getUserTimeZone();
  const endsAt = instantOfClock(dayOf(end) + DAY_MS - MINUTE_MS, zone);
  if (isSet || Number.isNaN(endsAt)) return null;
  return {
    kind: 'leave',
    text: translateFormat('home_status_leave', { days: daysOffLabel(start, end) }),
    expiresAt: new Date(endsAt).toISOString(),
    dndUntil: new Date(Math.min(endsAt, now + LONGEST_PAUSE_MS)).toISOString(),
  };
}

function fromEarlierDay({ own, schedule, now }: Known): SuggestedStatus | null {
  const status = [own?.emoji, own?.text].filter(Boolean).join(' ');
  if (!own?.updatedAt || !status || !schedule?.date) return null;
  const isOver = own.expiresAt !== null && own.expiresAt <= now;
  const isOfToday = zonedDayNumber(own.updatedAt, schedule.zone) >= zonedDayNumber(now, schedule.zone);
  return isOver || isOfToday ? null : { kind: 'stale', text: translateFormat('home_status_stale', { status }) };
}

/** Suggests setting a status before a leave, or clearing a status from an earlier day. */
export const suggestStatus = (known: Known): SuggestedStatus | null => beforeLeave(known) ?? fromEarlierDay(known);
