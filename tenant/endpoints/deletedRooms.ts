/*
 * Lets a member leave a room or delete it for everyone, and lets deleted rooms be listed and
 * restored. A deleted room stays in `company.rooms` with its `deleted` field set to the time and
 * the person, and restoring it clears that field. The list and the restore apply the same rule on
 * who may see a room: an admin or a member of it.
 */
import { z } from 'zod';
import { DAY_MS } from '../../common/durations';
import { deleteRoom, removeMember } from '../chat/changeRooms';
import { notifyMembers } from '../chat/events';
import { capabilities, roomPayload } from '../chat/roomPayload';
import { roomRoute } from '../chat/roomRoute';
import { isoTime } from '../company/personPayload';
import { flag, pageNumber, pageOf } from '../http/fields';
import { refuse } from '../http/refuse';
import { route } from '../http/route';

const PAGE_SIZE = 25;
const RESTORE_WINDOW_DAYS = 30;
const RESTORE_WINDOW = RESTORE_WINDOW_DAYS * DAY_MS;

export const deletedRooms = [
  roomRoute('DELETE', { query: z.strictObject({ for_all: flag.default(false) }) }, (call) => {
    const { company, me, room, membership, query } = call;
    const { can_delete_for_everyone: mayDelete, can_leave: mayLeave } = capabilities(room, membership);
    // `for_all` selects both the right that is needed and the action that follows, so the two must
    // stay in step. Without the flag, the call means leaving.
    if (!(query.for_all ? mayDelete : mayLeave)) refuse(403, 'forbidden', 'You may not do this here.');
    if (query.for_all) deleteRoom(company, room, me);
    else removeMember(company, room, membership);
  }),

  route('GET /api/v1/chat/deleted_rooms', { query: z.strictObject({ page: pageNumber }) }, ({ company, me, query }) => {
    // Filters before paging, so that `has_more` counts just the rooms this user may see.
    const mine = [...company.rooms.values()].filter((room) => room.deleted && (me.admin || room.members.has(me.id)));
    const { items, hasMore } = pageOf(mine, query.page, PAGE_SIZE);
    return {
      deleted_rooms: items.map((room) => ({
        ...roomPayload(company, room, me),
        participants: [...room.members.values()].slice(0, 3).map((each) => each.person.name),
        discarded_at: isoTime(room.deleted?.at ?? null),
        discarded_by: room.deleted ? { id: room.deleted.by.id, name: room.deleted.by.name } : null,
        restorable_until: isoTime((room.deleted?.at ?? 0) + RESTORE_WINDOW),
        can_restore: true,
        legal_hold: false,
      })),
      scope: me.admin ? 'company' : 'own',
      restore_window_days: RESTORE_WINDOW_DAYS,
      page: query.page,
      has_more: hasMore,
    };
  }),

  route('POST /api/v1/chat/deleted_rooms/:room/restore', {}, ({ company, me, params }) => {
    const room = company.rooms.get(Number(params.room));
    // An unknown room, a room that is not deleted and a room the user may not see give the same
    // 404. A parameter that is not a number becomes NaN and finds no room.
    if (!room?.deleted || !(me.admin || room.members.has(me.id))) {
      return refuse(404, 'room_not_found', 'This conversation can no longer be found.');
    }
    // The end of the window still counts: a restore exactly 30 days after the deletion succeeds,
    // and one millisecond later it gets a 410.
    if (room.deleted.at + RESTORE_WINDOW < company.now()) {
      return refuse(410, 'restore_window_passed', 'This conversation can no longer be restored.');
    }
    // Cleared first, so that the notification and the payload are made from a room that is no
    // longer deleted.
    room.deleted = null;
    notifyMembers(company, room, 'room:restored', {});
    return { restored: true, room: roomPayload(company, room, me) };
  }),
];
