import { isRecord } from '../../../../common/isRecord';
import { translateFormat } from '../../../foundation/text/translateFormat';
import type { Id } from '../../../server/endpoints/pathParts';
import type { UpcomingMeeting } from '../../records/UpcomingMeeting';

/** How many the calendar counts, who need not all be named. */
function countOf(value: unknown): number | null {
  const count = typeof value === 'number' || (typeof value === 'string' && value.trim()) ? Number(value) : Number.NaN;
  return Number.isFinite(count) && count >= 0 ? Math.floor(count) : null;
}

const keys = [
  ['ai_notepad_upcoming_with_one', 'ai_notepad_upcoming_with_one_more'],
  ['ai_notepad_upcoming_with_two', 'ai_notepad_upcoming_with_two_more'],
] as const;

/** Whom the person meets, by two names at most; null where the calendar names nobody else. */
export function upcomingAttendeesLabel(meeting: UpcomingMeeting, userId: Id | null | undefined): string | null {
  if (!Array.isArray(meeting.attendees)) return null;
  const attendees = meeting.attendees
    .filter(isRecord)
    .map(({ name, user_id }) => ({ name: typeof name === 'string' ? name.trim() : '', userId: String(user_id ?? '') }))
    .filter(({ name }) => name);
  const others = attendees.filter((each) => !userId || each.userId !== String(userId));
  const [first, second] = others.map(({ name }) => name);
  const ofNames = keys[second === undefined ? 0 : 1];
  if (first === undefined) return null;
  const total = (countOf(meeting.attendee_count) ?? attendees.length) - (others.length < attendees.length ? 1 : 0);
  const count = Math.max(0, Math.max(others.length, total) - (second === undefined ? 1 : 2));
  return translateFormat(ofNames[count > 0 ? 1 : 0], { first, second: second ?? '', count });
}
