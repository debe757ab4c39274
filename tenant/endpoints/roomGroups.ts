/*
 * Keeps a person's own sections of the chat room list. The handlers edit the list from groupsOf
 * and its objects in place and write nothing back, so they rely on it being the stored list. Its
 * order is the order in which the sections are returned.
 */
import { z } from 'zod';
import { groupsOf, type RoomGroup } from '../chat/roomGroups';
import { roomRoute } from '../chat/roomRoute';
import { id, nonBlank } from '../http/fields';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { route } from '../http/route';

function findGroup(groups: RoomGroup[], groupId: string | number | undefined): RoomGroup {
  // A missing or non-numeric id becomes NaN, which equals no id, so it ends in the same 404 as an
  // unknown one.
  const group = groups.find((each) => each.id === Number(groupId));
  return group ?? refuse(404, 'room_group_not_found', 'This section no longer exists.');
}

const payload = ({ id: groupId, name, collapsed, roomIds }: RoomGroup) => ({
  id: groupId,
  name,
  collapsed,
  room_ids: roomIds,
});

export const roomGroups = [
  route('GET /api/v1/chat/room_groups', {}, (call) => ({ room_groups: groupsOf(call.company, call.me).map(payload) })),

  route('POST /api/v1/chat/room_groups', { body: z.strictObject({ name: nonBlank }) }, (call) => {
    const group = { id: call.company.nextId(), name: call.body.name, collapsed: false, roomIds: [] };
    groupsOf(call.company, call.me).push(group);
    return new Reply(201, { room_group: payload(group) });
  }),

  route(
    'PATCH /api/v1/chat/room_groups/:group',
    {
      body: z.strictObject({
        name: nonBlank.optional(),
        collapsed: z.boolean().optional(),
        position: z.number().int().min(0).optional(),
      }),
    },
    (call) => {
      const groups = groupsOf(call.company, call.me);
      const group = findGroup(groups, call.params.group);
      group.name = call.body.name ?? group.name;
      group.collapsed = call.body.collapsed ?? group.collapsed;
      if (call.body.position !== undefined) {
        // The section is taken out first, so the position counts in the shortened list: moving A
        // to 2 in A, B, C gives B, C, A. A position past the end appends.
        groups.splice(groups.indexOf(group), 1);
        groups.splice(call.body.position, 0, group);
      }
      return { room_group: payload(group) };
    },
  ),

  route('DELETE /api/v1/chat/room_groups/:group', {}, (call) => {
    const groups = groupsOf(call.company, call.me);
    // findGroup refuses an unknown id, so indexOf cannot give -1, which would make splice remove
    // the last section.
    groups.splice(groups.indexOf(findGroup(groups, call.params.group)), 1);
  }),

  roomRoute('PUT /group', { body: z.strictObject({ room_group_id: id }) }, (call) => {
    const groups = groupsOf(call.company, call.me);
    const target = findGroup(groups, call.body.room_group_id);
    // The target is found before this step, so an unknown section leaves the room where it was.
    // Clearing the room everywhere first keeps it in one section at most, even when the request is
    // repeated.
    for (const group of groups) group.roomIds = group.roomIds.filter((each) => each !== call.room.id);
    target.roomIds.push(call.room.id);
    return { room_group: payload(target) };
  }),

  roomRoute('DELETE /group', {}, (call) => {
    for (const group of groupsOf(call.company, call.me))
      group.roomIds = group.roomIds.filter((each) => each !== call.room.id);
  }),
];
