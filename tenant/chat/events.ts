import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Message, Person, Room } from '../company/records';
import { isMasked, messagePayload } from './messagePayload';
import { lastShown, previewText, unreadMessages } from './rooms';
import { storedText } from './storedText';

/** Maximum length of a push event, in characters. */
const EVENT_LIMIT = 10_000;

export const inboxChannel = (company: Company, person: Person): string =>
  `private-user-inbox-${person.id}-business-${company.seed.id}`;

/** True when a real client has ever signed in as this person. The mock server then no longer simulates them. */
export const hasOwnClient = (company: Company, person: Person): boolean =>
  company.push.hasClient(inboxChannel(company, person));

const roomChannel = (room: Room): string => `private-room-${room.id}`;

export function notifyPerson(company: Company, person: Person, event: string, data: unknown): void {
  company.push.publish(inboxChannel(company, person), event, data);
}

export function notifyRoom(company: Company, room: Room, event: string, data: Record<string, unknown>): void {
  company.push.publish(roomChannel(room), event, { room_id: room.id, ...data });
}

export function notifyMembers(company: Company, room: Room, event: string, data: Record<string, unknown>): void {
  for (const { person } of room.members.values()) notifyPerson(company, person, event, { room_id: room.id, ...data });
}

/**
 * Removes the text and the attachments of a message that is too long for one push event. Clients then load the message
 * separately.
 */
function fitEvent<Payload extends { body: string }>(payload: Payload): Payload | (Payload & { body_omitted: true }) {
  if (JSON.stringify(payload).length <= EVENT_LIMIT) return payload;
  return { ...payload, body: '', attachments: [], body_omitted: true };
}

/**
 * Sends a new message to the push channel of its room, and to each member's own channel together with their unread
 * count.
 */
export function announceMessage(company: Company, message: Message): void {
  const { room } = message;
  const threadFields = message.inThread && message.parent ? parentThreadFields(company, message.parent) : {};
  const forAll = { ...messagePayload(company, message, null), ...threadFields };
  notifyRoom(
    company,
    room,
    'message:created',
    fitEvent(isMasked(message, null) ? { ...forAll, body_omitted: true } : forAll),
  );
  for (const membership of room.members.values()) {
    if (!company.push.isJoined(inboxChannel(company, membership.person))) continue;
    const payload = { ...messagePayload(company, message, membership.person), ...threadFields };
    const unread = message.threadOnly ? {} : { unread_count: unreadMessages(room, membership).length };
    notifyPerson(company, membership.person, 'message:created', fitEvent({ ...payload, ...unread }));
  }
  if (message.inThread && message.parent) tellFollowers(company, message.parent);
}

export function parentThreadFields(company: Company, root: Message) {
  const { thread } = messagePayload(company, root, null);
  return { parent_replies_count: thread?.reply_count ?? 0, parent_thread: thread };
}

function tellFollowers(company: Company, root: Message): void {
  for (const id of root.followers) {
    const person = company.people.get(id);
    if (person) notifyPerson(company, person, 'threads:changed', { room_id: root.room.id, root_id: root.id });
  }
}

export function announceUnread(company: Company, room: Room, person: Person, reason: string): void {
  const membership = room.members.get(person.id);
  if (!membership) return;
  const count = unreadMessages(room, membership).length;
  notifyPerson(company, person, 'inbox:unread-changed', { room_id: room.id, unread_count: count, reason });
}

/** Updates the room in its members' chat lists, for example after its last message was deleted. */
export function announceRecount(company: Company, room: Room): void {
  for (const membership of room.members.values()) {
    const { person } = membership;
    const last = lastShown(room);
    notifyPerson(company, person, 'inbox:unread-changed', {
      room_id: room.id,
      unread_count: unreadMessages(room, membership).length,
      reason: 'room_resync',
      last_message_at: isoTime(last?.createdAt ?? null),
      last_message_preview: last && isMasked(last, person) ? null : storedText(last ? previewText(last) : ''),
      last_message_user_id: last?.author.id ?? null,
      last_message_ack_type: last?.ask ?? null,
      last_message_has_attachments: Boolean(last?.files.length),
    });
  }
}

/**
 * Marks all messages of the room as read by this person, and notifies the room. Returns false when nothing was unread.
 */
export function markRoomRead(company: Company, room: Room, person: Person): boolean {
  const membership = room.members.get(person.id);
  const newest = lastShown(room);
  if (!membership || !newest || newest.id <= membership.lastReadId) return false;
  membership.lastReadId = newest.id;
  notifyRoom(company, room, 'message:read', { user_id: person.id, last_read_message_id: newest.id });
  announceUnread(company, room, person, 'read');
  return true;
}
