/*
 * Lists, adds, promotes and removes the members of one room, and finds what can be mentioned in
 * it. roomRoute hands each endpoint the room together with the caller's own membership, and the
 * checks of rights are made from these two before anything changes. A role is written straight
 * into the membership that the room holds, while joining and leaving go through shared helpers.
 * Adding people and changing a role then notify the whole room first and the people concerned
 * after it.
 */
import { z } from 'zod';
import { foldName } from '../../common/foldName';
import { checkNotDeactivated, findPeople, peopleRules, removeMember } from '../chat/changeRooms';
import { GROUP_LIMIT } from '../chat/chatConfig';
import { notifyPerson, notifyRoom } from '../chat/events';
import { addMember } from '../chat/makeRoom';
import { capabilities } from '../chat/roomPayload';
import { type RoomCall, roomRoute } from '../chat/roomRoute';
import { avatarOf, isoTime, personPayload } from '../company/personPayload';
import type { Membership } from '../company/records';
import { pageNumber, pageOf, pageSize, text } from '../http/fields';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { showActors } from '../presence/presence';

/** Mentions that notify many members of a channel at once, for example "@here". */
const broadcasts = [
  { kind: 'broadcast', token: 'channel', name: 'channel', hint: 'Everybody in this channel' },
  { kind: 'broadcast', token: 'here', name: 'here', hint: 'Everybody who is online' },
  { kind: 'broadcast', token: 'onshift', name: 'onshift', hint: 'Everybody who is on shift now' },
];

/**
 * Explains a refusal to add or remove others. Leaving such a room oneself is still possible,
 * because the DELETE endpoint applies this rule only to other people.
 */
const FOLLOWS_GROUP = 'The members of this channel are those of a group in your company’s directory.';

function findMembership({ room, params }: RoomCall): Membership {
  // The room's map is keyed by the id of the person, but the path holds the id of the membership,
  // so the values have to be searched. A parameter that is no number becomes NaN, which equals no
  // id, and ends in the same 404.
  const membership = [...room.members.values()].find((each) => each.id === Number(params.member));
  return membership ?? refuse(404, 'member_not_found', 'This person is no longer a member.');
}

/** Endpoints for the members of a room. Without `per_page`, all members are returned. */
export const members = [
  roomRoute(
    'GET /members',
    { query: z.strictObject({ page: pageNumber, per_page: pageSize.optional() }) },
    ({ company, room, membership, query }) => {
      if (!capabilities(room, membership).can_see_members) refuse(403, 'members_hidden', 'Members are hidden here.');
      const everybody = [...room.members.values()];
      // Without a page size, the page number has no effect.
      const asked = query.per_page ? pageOf(everybody, query.page, query.per_page).items : everybody;
      return asked.map((each) => ({
        id: each.id,
        user_id: each.person.id,
        role: each.admin ? 'admin' : 'member',
        joined_at: isoTime(each.joinedAt),
        last_read_message_id: each.lastReadId || null,
        user: personPayload(company, each.person),
      }));
    },
  ),

  roomRoute(
    'POST /members',
    { body: z.strictObject({ user_ids: peopleRules.min(1) }) },
    ({ company, room, membership, body }) => {
      if (room.followsGroup) refuse(403, 'forbidden', FOLLOWS_GROUP);
      if (!capabilities(room, membership).can_add_members) refuse(403, 'forbidden', 'Only admins add people here.');
      // People who are in the room already are dropped, so they neither count towards the limit
      // nor get a notification. If a group has 3 members and the call names 2 of them and one new
      // person, `added` holds 1 person and the size to check is 4.
      const added = findPeople(company, body.user_ids).filter((person) => !room.members.has(person.id));
      checkNotDeactivated(added);
      // The whole list is checked before the first person is added, so a refusal leaves the room
      // as it was. Channels have no such limit.
      if (room.kind === 'group' && room.members.size + added.length > GROUP_LIMIT) {
        const message = `A group holds at most ${GROUP_LIMIT} people.`;
        return refuse(422, 'group_full', message, { user_ids: body.user_ids });
      }
      for (const person of added) addMember(company, room, person);
      showActors(company, room);
      notifyRoom(company, room, 'room:updated', {});
      for (const person of added) notifyPerson(company, person, 'room:restored', { room_id: room.id });
      return new Reply(201, { user_ids: added.map((person) => person.id) });
    },
  ),

  roomRoute('PUT /members/:member', { body: z.strictObject({ role: z.enum(['admin', 'member']) }) }, (call) => {
    const { company, room, membership, body } = call;
    if (!capabilities(room, membership).can_edit_room) refuse(403, 'forbidden', 'Only admins change roles.');
    const changed = findMembership(call);
    // This is the object in the room's own map, so the new role counts from the next check of
    // capabilities on.
    changed.admin = body.role === 'admin';
    const change = { user_id: changed.person.id, role: body.role };
    notifyRoom(company, room, 'member:role-changed', change);
    notifyPerson(company, changed.person, 'member:role-changed', { room_id: room.id, ...change });
  }),

  roomRoute('DELETE /members/:member', {}, (call) => {
    const removed = findMembership(call);
    // Leaving needs no right, so both refusals below apply only when the caller removes somebody
    // else.
    const isSelf = removed === call.membership;
    if (!isSelf && !capabilities(call.room, call.membership).can_edit_room) {
      refuse(403, 'forbidden', 'Only admins remove people.');
    }
    if (!isSelf && call.room.followsGroup) refuse(403, 'forbidden', FOLLOWS_GROUP);
    removeMember(call.company, call.room, removed);
  }),

  roomRoute(
    'GET /mentionable_users',
    { query: z.strictObject({ q: text.default('') }) },
    ({ company, me, room, query }) => {
      // Only beginnings of words match, so that "@an" finds Ana, but not "channel".
      const isMeant = ({ name }: { name: string }) => foldName(` ${name}`).includes(foldName(` ${query.q}`));
      // The answer lists broadcasts first, then the groups of the company, then people without the
      // caller. Broadcasts are offered in channels only. A missing avatar becomes undefined rather
      // than null, so JSON leaves the key out.
      const people = [...room.members.values()].map((each) => each.person);
      return [
        ...(room.kind === 'channel' ? broadcasts.filter(isMeant) : []),
        ...(company.seed.groups ?? []).filter(isMeant).map((group) => ({ kind: 'group', ...group })),
        ...people
          .filter((person) => person !== me && isMeant(person))
          .map((person) => ({
            id: person.id,
            name: person.name,
            avatar_url: avatarOf(company, person).url ?? undefined,
          })),
      ];
    },
  ),
];
