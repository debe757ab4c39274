import { z } from 'zod';
import { previewList, previewRoom } from '../chat/memberLists';
import { displayName } from '../chat/roomPayload';
import { memberRoom, roomsOf } from '../chat/rooms';
import type { Company } from '../company/Company';
import type { Person, Room } from '../company/records';
import { id, text } from '../http/fields';
import { route } from '../http/route';

const MOST_SOURCES = 100;

/** Returns the room to which the user wants to add people. Null while the user is still creating this room. */
const targetOf = (company: Company, me: Person, roomId: number | undefined): Room | null =>
  roomId === undefined ? null : memberRoom(company, roomId, me).room;

/** Endpoints that find people to add to a room, in a pasted list or another conversation. They don't add anyone. */
export const memberImports = [
  route(
    'GET /api/v1/chat/member_imports/sources',
    { query: z.strictObject({ room_id: id.optional() }) },
    ({ company, me, query }) => {
      const rooms = roomsOf(company, me).filter(
        (room) => room.kind !== 'direct' && room.members.size > 1 && room.id !== query.room_id,
      );
      return {
        rooms: rooms.slice(0, MOST_SOURCES).map((room) => ({
          id: room.id,
          kind: room.kind,
          title: room.kind === 'channel' ? `#${room.name}` : displayName(room, me),
          others: room.members.size - 1,
        })),
        truncated: rooms.length > MOST_SOURCES,
      };
    },
  ),

  route(
    'POST /api/v1/chat/member_imports',
    { body: z.strictObject({ content: text.default(''), from_room_id: id.optional(), room_id: id.optional() }) },
    ({ company, me, body }) => {
      const room = targetOf(company, me, body.room_id);
      const preview =
        body.from_room_id === undefined
          ? previewList(company, me, body.content, room)
          : previewRoom(me, memberRoom(company, body.from_room_id, me).room, room);
      return {
        ...preview,
        conversation: {
          for: room ? 'room' : 'new',
          room_type: room?.kind ?? null,
          member_count: room?.members.size ?? null,
          group_member_limit: 20,
          can_create_channels: true,
        },
      };
    },
  ),
];
