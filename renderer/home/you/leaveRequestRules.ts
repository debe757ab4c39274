import { DAY_MS } from '../../../common/durations';
import type { LeaveRequest, LeaveType } from '../homeSchemas';

/** Returns the number of days of a leave, including its first and last day. 0 when a date is missing. */
export function leaveDays(start: string, end: string): number {
  const [from, to] = [start, end].map((date) => Date.parse(`${date}T00:00:00Z`)) as [number, number];
  return Math.round((to - from) / DAY_MS) + 1 || 0;
}

export const needsDocument = (type: LeaveType | undefined, days: number): boolean =>
  type?.documentation_required === true && days > (type.documentation_threshold_days ?? 0);

/** True if the leave may last half a day: it is a single day, and this kind of leave allows it. */
export const canBeHalfDay = (type: LeaveType | undefined, days: number): boolean =>
  type?.half_day === true && days === 1;

export const isValidLeave = ({ start_date: start, end_date: end }: LeaveRequest): boolean => leaveDays(start, end) >= 1;
