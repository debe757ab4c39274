import type { Company } from '../company/Company';
import type { Membership, Message, Person, Room } from '../company/records';
import { refuse } from '../http/refuse';

/** Returns the newest message, without replies that appear only in a thread. */
export const lastShown = (room: Room): Message | undefined => room.messages.findLast((message) => !message.threadOnly);

/**
 * Returns the text that lists show for a message: its own text, or else the sender's note about a forwarded message, or
 * else the forwarded text.
 */
export const previewText = ({ text, forwardedFrom }: Message): string =>
  text || forwardedFrom?.note || forwardedFrom?.message.text || '';

export function unreadMessages(room: Room, { person, lastReadId }: Membership): Message[] {
  const start = room.messages.findLastIndex((message) => message.id <= lastReadId) + 1;
  return room.messages
    .slice(start)
    .filter((message) => !message.threadOnly && !message.system && message.author !== person);
}

export const otherPerson = (room: Room, person: Person): Person | null =>
  room.kind === 'direct' ? ([...room.members.values()].find((each) => each.person !== person)?.person ?? null) : null;

export const mentions = (message: Message, person: Person): boolean =>
  message.author !== person &&
  (message.text.includes(`](mention:${person.id})`) || /@(channel|here)\b/.test(message.text));

/** Returns a person's rooms, with the latest message first. */
export function roomsOf(company: Company, person: Person): Room[] {
  const lastAt = (room: Room) => lastShown(room)?.createdAt ?? room.createdAt;
  return [...company.rooms.values()]
    .filter((room) => room.members.has(person.id) && !room.deleted)
    .sort((one, other) => lastAt(other) - lastAt(one));
}

export function findRoom(company: Company, id: number | string): Room {
  const room = company.rooms.get(Number(id));
  if (!room || room.deleted) return refuse(404, 'room_not_found', 'This conversation no longer exists.');
  return room;
}

/** Returns a room and the person's membership. Fails when the person isn't a member. */
export function memberRoom(
  company: Company,
  id: number | string,
  person: Person,
): { room: Room; membership: Membership } {
  const room = findRoom(company, id);
  const membership = room.members.get(person.id);
  if (!membership) return refuse(403, 'forbidden', 'You are not a member of this conversation.');
  return { room, membership };
}

export function findMessage(room: Room, id: number | string): Message {
  const message = room.messages.find((each) => each.id === Number(id));
  return message ?? refuse(404, 'message_not_found', 'This message no longer exists.');
}
