/*
 * Lets a member change how a room treats them, and lets those with the right to edit the room
 * change its permissions. Pin, mute and notification level are written straight onto the caller's
 * membership, so other members keep their own. Permissions belong to the room and go through
 * changeRoom.
 */
import { z } from 'zod';
import { changeRoom, permissionRules } from '../chat/changeRooms';
import { markRoomRead } from '../chat/events';
import { capabilities, notifyFields } from '../chat/roomPayload';
import { roomRoute } from '../chat/roomRoute';
import { isoTime } from '../company/personPayload';
import type { Membership, Room } from '../company/records';
import { refuse } from '../http/refuse';

/**
 * Expects the membership to belong to this room. A person who is an admin outside the room counts
 * as team admin even when the membership itself is not an admin one.
 */
const permissionsPayload = (room: Room, membership: Membership) => ({
  is_room_admin: membership.admin,
  is_team_admin: membership.admin || membership.person.admin,
  settings: room.permissions,
  capabilities: capabilities(room, membership),
});

export const roomSettings = [
  roomRoute('PATCH /mark_read', {}, ({ company, me, room }) => {
    markRoomRead(company, room, me);
  }),

  roomRoute('POST /pin', {}, ({ company, membership }) => {
    membership.pinnedAt = company.now();
  }),
  roomRoute('DELETE /pin', {}, ({ membership }) => {
    membership.pinnedAt = null;
  }),

  roomRoute(
    'POST /mute',
    { body: z.strictObject({ muted_until: z.union([z.number(), z.iso.datetime({ offset: true })]).optional() }) },
    ({ membership, body }) => {
      // A number is read as milliseconds since 1970, a string as an ISO time. Without a value the
      // mute has no end: muted becomes an object whose until is null, which differs from the plain
      // null that unmuting stores.
      const until = body.muted_until === undefined ? null : new Date(body.muted_until).getTime();
      membership.muted = { until };
      return { muted_until: isoTime(until) };
    },
  ),
  roomRoute('DELETE /mute', {}, ({ membership }) => {
    membership.muted = null;
  }),

  roomRoute(
    'PATCH /notifications',
    { body: z.strictObject({ level: z.enum(['all', 'mentions', 'none', 'default']) }) },
    ({ room, membership, body }) => {
      // Null means that the member has no level of their own. The reply is built after this
      // change, so it shows the new setting.
      membership.notifyLevel = body.level === 'default' ? null : body.level;
      return { room_id: room.id, ...notifyFields(room, membership) };
    },
  ),

  roomRoute('GET /permissions', {}, ({ room, membership }) => permissionsPayload(room, membership)),
  roomRoute('PATCH /permissions', { body: z.strictObject(permissionRules) }, ({ company, room, membership, body }) => {
    // This must come before changeRoom and relies on refuse not returning, as nothing else here
    // stops the change.
    if (!capabilities(room, membership).can_edit_room) refuse(403, 'forbidden', 'Only admins may change this.');
    changeRoom(company, room, body);
    return permissionsPayload(room, membership);
  }),
];
