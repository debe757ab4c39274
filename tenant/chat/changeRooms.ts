import { z } from 'zod';
import type { Company } from '../company/Company';
import type { Membership, Person, Room } from '../company/records';
import { id, nonBlank, text } from '../http/fields';
import { refuse } from '../http/refuse';
import { showActors } from '../presence/presence';
import { notifyMembers, notifyPerson, notifyRoom } from './events';
import { makeRoom, type RoomDraft } from './makeRoom';

export const lookRules = z.strictObject({ emoji: text.nullish(), color: text });

/**
 * Settings that decide who can do what in a room. B or Y: every member, G or N: admins of the room or the company, S:
 * only the company's admins.
 */
export const permissionRules = {
  other_member_invite: z.enum(['Y', 'N']).optional(),
  can_view_member: z.enum(['B', 'G']).optional(),
  im_permission: z.enum(['B', 'G', 'S']).optional(),
  important_msg_sender: z.enum(['B', 'G', 'S']).optional(),
  thread_replies: z.enum(['B', 'G']).optional(),
};

export const roomChangeRules = z.strictObject({
  name: nonBlank.optional(),
  topic: text.optional(),
  avatar: lookRules.optional(),
  ask_ai_proactive_enabled: z.boolean().optional(),
  ...permissionRules,
});

export const peopleRules = z.array(id);

export function findPeople(company: Company, ids: number[]): Person[] {
  return ids.map(
    (personId) => company.people.get(personId) ?? refuse(422, 'user_not_found', `There is no person ${personId}.`),
  );
}

/** Converts a channel name as the client's help text describes it: lower case, with dashes for spaces. */
const channelName = (typed: string): string => typed.trim().toLowerCase().replace(/\s+/g, '-');

/**
 * Fails when another channel has this name. Called before anything is changed, so that the user can choose another
 * name.
 */
export function checkChannelName(company: Company, name: string, renamed: Room | null = null): void {
  const isTaken = [...company.rooms.values()].some(
    (room) =>
      room !== renamed &&
      room.kind === 'channel' &&
      !room.deleted &&
      channelName(room.name ?? '') === channelName(name),
  );
  if (isTaken) refuse(422, 'name_taken', `There is already a channel called #${name}. Choose another name.`);
}

export function checkNotDeactivated(people: readonly Person[]): void {
  const gone = people.find(({ refusal }) => refusal === 'deactivated');
  if (gone) refuse(422, 'user_inactive', `${gone.name} has left the company and can't be added.`);
}

export function openRoom(company: Company, me: Person, others: Person[], draft: RoomDraft): Room {
  checkNotDeactivated(others);
  const room = makeRoom(company, [me, ...others.filter((person) => person !== me)], draft);
  showActors(company, room);
  // Notifies the members, so that a new channel appears in their list before it has messages.
  const told = room.kind === 'channel' ? others.filter((person) => person !== me) : [];
  for (const person of told) notifyPerson(company, person, 'room:restored', { room_id: room.id });
  return room;
}

/**
 * Returns the direct chat of two people, or a person's notes to themselves if both are the same. Creates the chat if
 * necessary.
 */
export function directRoom(company: Company, me: Person, other: Person): { room: Room; created: boolean } {
  const size = me === other ? 1 : 2;
  const known = [...company.rooms.values()].find(
    ({ kind, members }) => kind === 'direct' && members.size === size && members.has(me.id) && members.has(other.id),
  );
  if (known) return { room: known, created: false };
  return { room: openRoom(company, me, [other], { kind: 'direct', noteToSelf: me === other }), created: true };
}

export function changeRoom(company: Company, room: Room, change: z.output<typeof roomChangeRules>): void {
  const { name, topic, avatar, ask_ai_proactive_enabled: isProactive, ...permissions } = change;
  if (name !== undefined) room.name = room.kind === 'channel' ? channelName(name) : name;
  if (topic !== undefined) room.topic = topic;
  if (isProactive !== undefined) room.hasProactiveHelp = isProactive;
  if (avatar) room.look = { emoji: avatar.emoji ?? null, color: avatar.color, source: 'chosen' };
  for (const [code, letter] of Object.entries(permissions)) if (letter) room.permissions[code] = letter;
  notifyRoom(company, room, 'room:updated', {});
  if (Object.keys(permissions).length) notifyRoom(company, room, 'room:policy-changed', {});
}

/** Deletes the room for all members. It can be restored for a while. */
export function deleteRoom(company: Company, room: Room, by: Person): void {
  room.deleted = { at: company.now(), by };
  notifyMembers(company, room, 'room:deleted', {});
}

export function removeMember(company: Company, room: Room, { person }: Membership): void {
  notifyMembers(company, room, 'member:removed', { user_id: person.id });
  notifyRoom(company, room, 'member:removed', { user_id: person.id });
  room.members.delete(person.id);
  // A group without a name is named after its members, so its name changes when a member leaves.
  notifyRoom(company, room, 'room:updated', {});
}
