/*
 * Builds a person's weekly summary from recognitions, chat messages, meetings, notes and
 * reactions. The figures cover the seven days up to the company's current time, while the week's
 * label and end are calendar values in the person's time zone. If the person has turned the
 * summary off, the figures are still computed but no lines are returned.
 */
import { DAY_MS } from '../../common/durations';
import { meetingsBetween } from '../calendar/calendar';
import { dateIn, momentOf, plusDays } from '../calendar/zonedTime';
import { roomsOf } from '../chat/rooms';
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Person, Room } from '../company/records';
import { notesFor } from '../notepad/notes';
import { mondayOf, todayOf } from './today';

/** Returns the room's name. For a room without a name, returns the name of a member other than `me`. */
const nameOf = (room: Room, me: Person) =>
  room.name ?? [...room.members.values()].find(({ person }) => person !== me)?.person.name ?? me.name;

function messageLine(company: Company, me: Person, since: number) {
  // Keeps only rooms where `me` wrote something since `since`. Messages in other rooms don't count
  // as received, however many there are.
  const rooms = roomsOf(company, me)
    .map((room) => ({ room, messages: room.messages.filter(({ createdAt }) => createdAt >= since) }))
    .filter(({ messages }) => messages.some(({ author }) => author === me));
  const all = rooms.flatMap(({ messages }) => messages);
  // With 10 recent messages in the kept rooms, 4 of them by `me`, `sent` is 4 and `received` is 6.
  const sent = all.filter(({ author }) => author === me).length;
  // The busiest two rooms, counting recent messages by everyone. Sorting reorders `rooms` but
  // leaves its length intact for `conversations`.
  const top = rooms.sort((one, other) => other.messages.length - one.messages.length).slice(0, 2);
  return {
    kind: 'messages',
    sent,
    received: all.length - sent,
    conversations: rooms.length,
    top: top.map(({ room }) => ({ type: room.kind === 'channel' ? 'room' : 'person', name: nameOf(room, me) })),
  };
}

/** Summarizes the user's last seven days. A real server only returns this from Friday noon to Monday noon. */
export function weekPayload(company: Company, me: Person) {
  const now = company.now();
  const since = now - 7 * DAY_MS;
  const monday = mondayOf(dateIn(now, me.timeZone));
  const isWanted = !todayOf(company).withoutWeek.has(me);
  // Notes without a time are left out, since they can't be placed in the period.
  const notes = notesFor(company, me).filter(({ occurredAt }) => occurredAt !== null && occurredAt >= since);
  const thanks = todayOf(company).recognitions.filter(({ to, at }) => to === me && at >= since);
  // Counts reactions to the person's own recent messages. A message whose reaction lists have 2
  // and 1 entries adds 3.
  const reactions = roomsOf(company, me)
    .flatMap(({ messages }) => messages.filter(({ author, createdAt }) => author === me && createdAt >= since))
    .reduce((sum, { reactions: given }) => sum + [...given.values()].flat().length, 0);
  return {
    state: isWanted ? 'shown' : 'off',
    company_enabled: true,
    personal_enabled: isWanted,
    week_of: monday,
    shows_until: isoTime(momentOf(`${plusDays(monday, 7)}T12:00`, me.timeZone)),
    lines: isWanted
      ? [
          { kind: 'recognized_by', count: thanks.length, names: thanks.map(({ from }) => from.name) },
          messageLine(company, me, since),
          {
            kind: 'meetings',
            meetings: meetingsBetween(company, me, since, now).length,
            noted: notes.length,
            action_items: notes.flatMap(({ items }) => items).length,
          },
          { kind: 'reactions', received: reactions },
        ]
      : [],
  };
}
