/*
 * Builds the translated text that says with whom a meeting takes place, leaving out the user.
 */
import { translateFormat } from '../../../foundation/text/translateFormat';
import type { Id } from '../../../server/endpoints/pathParts';
import type { UpcomingMeeting } from '../../records/UpcomingMeeting';
import { attendeeCount, namedAttendees } from './upcomingRules';

const keys = [
  ['ai_notepad_upcoming_with_one', 'ai_notepad_upcoming_with_one_more'],
  ['ai_notepad_upcoming_with_two', 'ai_notepad_upcoming_with_two_more'],
] as const;

/** Names up to two other attendees and counts the rest. Null when the calendar names nobody else. */
export function upcomingAttendeesLabel(meeting: UpcomingMeeting, userId: Id | null | undefined): string | null {
  const attendees = namedAttendees(meeting);
  if (!attendees) return null;
  const others = attendees.filter((each) => !userId || each.userId !== String(userId));
  const [first, second] = others.map(({ name }) => name);
  const ofNames = keys[second === undefined ? 0 : 1];
  if (first === undefined) return null;
  // The user is subtracted only if found among the named attendees. With a count of 5 and the
  // names Ann, Bob and the user, 4 others remain, so the label names two and adds 2 more. The
  // maximum below covers a count smaller than the list.
  const total = (attendeeCount(meeting) ?? attendees.length) - (others.length < attendees.length ? 1 : 0);
  const count = Math.max(0, Math.max(others.length, total) - (second === undefined ? 1 : 2));
  return translateFormat(ofNames[count > 0 ? 1 : 0], { first, second: second ?? '', count });
}
