/*
 * Lists, opens, reads and edits chat rooms for the signed-in person. Both ways to create a room
 * send a lone partner to directRoom, which may hand back an existing room, and otherwise run their
 * checks, call openRoom and pass the remaining fields to changeRoom. Replies are built with
 * roomPayload after the changes, from the caller's point of view. Marking everything as read
 * reports just the rooms for which markRoomRead returned a true value.
 */
import { z } from 'zod';
import { foldSpacedName } from '../../common/foldName';
import {
  changeRoom,
  checkChannelName,
  directRoom,
  findPeople,
  lookRules,
  openRoom,
  peopleRules,
  permissionRules,
  roomChangeRules,
} from '../chat/changeRooms';
import { GROUP_LIMIT } from '../chat/chatConfig';
import { peopleOfGroup } from '../chat/directoryGroups';
import { markRoomRead } from '../chat/events';
import { messagePageRules, pageOfMessages } from '../chat/messagePages';
import { messagePayload } from '../chat/messagePayload';
import { capabilities, displayName, roomPayload } from '../chat/roomPayload';
import { roomPhotoRules, saveRoomPhoto } from '../chat/roomPhotos';
import { roomRoute } from '../chat/roomRoute';
import { memberRoom, roomsOf } from '../chat/rooms';
import { suggestLook } from '../chat/suggestLook';
import { flag, id, nonBlank, pageNumber, pageOf, perPage, text } from '../http/fields';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { route } from '../http/route';

const listRules = z.strictObject({
  scope: text.optional(),
  page: pageNumber,
  per_page: perPage(30),
  q: text.default(''),
  include_note_to_self: flag.default(false),
});

const newRoomRules = z.strictObject({
  room_type: z.enum(['direct', 'group', 'channel']),
  name: nonBlank.optional(),
  topic: text.optional(),
  is_public: z.boolean().default(false),
  posting: z.enum(['B', 'G']).default('B'),
  member_user_ids: peopleRules.default([]),
  other_user_id: id.optional(),
  avatar: lookRules.optional(),
  recipient_group_id: id.optional(),
  photo_signed_id: text.optional(),
  ...permissionRules,
});

const startChatRules = z.strictObject({
  selected_user_ids: peopleRules.min(1),
  name: nonBlank.optional(),
  create_new_conv_always: z.boolean().default(false),
  photo_signed_id: text.optional(),
  ...permissionRules,
});

export const rooms = [
  route('GET /api/v1/chat/rooms', { query: listRules }, ({ company, me, query }) => {
    // The query and the room names are folded the same way, so they can be compared. An empty
    // result switches the name filter off.
    const wanted = foldSpacedName(query.q.trim());
    const all = roomsOf(company, me)
      .filter((room) => query.include_note_to_self || !room.noteToSelf)
      .filter((room) => !wanted || foldSpacedName(displayName(room, me)).includes(wanted));
    // The totals count the filtered rooms before paging. With 30 per page, 31 rooms make 2 pages,
    // and an empty list still reports 1.
    return {
      rooms: pageOf(all, query.page, query.per_page).items.map((room) => roomPayload(company, room, me)),
      meta: {
        current_page: query.page,
        per_page: query.per_page,
        total_count: all.length,
        total_pages: Math.max(1, Math.ceil(all.length / query.per_page)),
      },
    };
  }),

  route('POST /api/v1/chat/rooms', { body: newRoomRules }, ({ company, me, body }) => {
    const people = findPeople(company, body.member_user_ids);
    const [other] = people;
    if (body.room_type === 'direct') {
      // The partner comes from member_user_ids, which must resolve to exactly one person.
      if (!other || people.length > 1) return refuse(422, 'validation_error', 'A direct chat has one other person.');
      const { room, created } = directRoom(company, me, other);
      // The status tells a new chat (201) from one that already existed (200).
      return new Reply(created ? 201 : 200, roomPayload(company, room, me));
    }
    // The name is checked before openRoom, so a refused channel leaves no room behind.
    if (body.room_type === 'channel' && !body.name) return refuse(422, 'validation_error', 'A channel needs a name.');
    if (body.room_type === 'channel' && body.name) checkChannelName(company, body.name);
    const followed = body.recipient_group_id ? peopleOfGroup(company, body.recipient_group_id) : [];
    // This depends on the id being given, not on how many people the group has, so a group without
    // people still makes a room that follows it.
    const followsGroup = body.recipient_group_id !== undefined;
    const draft = { kind: body.room_type, isPublic: body.is_public, followsGroup };
    const room = openRoom(company, me, [...people, ...followed], draft);
    room.permissions.im_permission = body.posting;
    // These two steps strip the fields that were used above or that changeRoom should not get. The
    // name, topic, avatar and permission settings remain in details.
    const { room_type, is_public, posting, member_user_ids, other_user_id, ...rest } = body;
    const { recipient_group_id: groupId, photo_signed_id, ...details } = rest;
    // The suggested look is set before changeRoom, so the caller's own details are applied on top
    // of it.
    if (room.kind === 'channel') room.look = { ...suggestLook(body.name ?? '', body.topic), source: 'automatic' };
    changeRoom(company, room, details);
    const payload = roomPayload(company, room, me);
    // Channels are wrapped in a room field while groups are returned bare. Spreading an undefined
    // groupId adds nothing, so members_sync appears only for a channel with a recipient group.
    return new Reply(
      201,
      room_type === 'channel' ? { room: payload, ...(groupId && { members_sync: 'queued' }) } : payload,
    );
  }),

  route('POST /api/v1/chat/start_chat', { body: startChatRules }, ({ company, me, body }) => {
    const people = findPeople(company, body.selected_user_ids);
    const [only] = people;
    // One person and no name means a direct chat, whatever create_new_conv_always says.
    if (only && people.length === 1 && !body.name) {
      const { room, created } = directRoom(company, me, only);
      return { room: roomPayload(company, room, me), created };
    }
    const { selected_user_ids, create_new_conv_always: isAlwaysNew, photo_signed_id, ...details } = body;
    // The set adds the caller and drops repeats. If the caller is 1 and picks 2, 3 and 3, it holds
    // 1, 2 and 3. Equal size plus membership of each id means exactly the same people, so a group
    // of 1, 2, 3 and 4 does not match.
    const ids = new Set([me.id, ...selected_user_ids]);
    const known = roomsOf(company, me).find(
      ({ kind, members }) =>
        kind === 'group' && members.size === ids.size && [...ids].every((each) => members.has(each)),
    );
    // A name or create_new_conv_always skips the reuse of a known group and leads to a new room.
    if (known && !isAlwaysNew && !body.name) return { room: roomPayload(company, known, me), created: false };
    // The count includes the caller. A named chat becomes a channel, so this limit does not apply
    // to it.
    if (!body.name && ids.size > GROUP_LIMIT) {
      return refuse(
        422,
        'group_full',
        `A group holds at most ${GROUP_LIMIT} people. Give it a name to make it a channel.`,
      );
    }
    // Like the limit above, this check precedes openRoom so that a refusal creates nothing.
    if (body.name) checkChannelName(company, body.name);
    const room = openRoom(company, me, people, { kind: body.name ? 'channel' : 'group' });
    if (body.name) room.look = { ...suggestLook(body.name), source: 'automatic' };
    changeRoom(company, room, details);
    return { room: roomPayload(company, room, me), created: true };
  }),

  route('POST /api/v1/chat/rooms/note_to_self', {}, ({ company, me }) => ({
    room: roomPayload(company, directRoom(company, me, me).room, me),
  })),

  route('POST /api/v1/chat/rooms/mark_all_read', {}, ({ company, me }) => ({
    room_ids: roomsOf(company, me)
      .filter((room) => markRoomRead(company, room, me))
      .map((room) => room.id),
  })),

  route('GET /api/v1/chat/rooms/:room', { query: messagePageRules }, ({ company, me, params, query }) => {
    const { room } = memberRoom(company, params.room ?? '', me);
    const { messages, hasMore } = pageOfMessages(room, query);
    // The room is marked before its payload is built, so the reply describes it as it is after
    // reading.
    if (query.mark_read) markRoomRead(company, room, me);
    return {
      room: roomPayload(company, room, me),
      messages: messages.map((message) => messagePayload(company, message, me)),
      has_more: hasMore,
    };
  }),

  ...['PUT', 'PATCH'].map((method) =>
    roomRoute(method, { body: roomChangeRules.extend(roomPhotoRules) }, async (call) => {
      const { company, me, room, membership } = call;
      // The photo is split off because saveRoomPhoto stores it, while changeRoom takes the other
      // fields.
      const { photo, ...body } = call.body;
      if (!capabilities(room, membership).can_edit_details) refuse(403, 'forbidden', 'Only admins may change this.');
      if (room.kind === 'channel' && body.name) checkChannelName(company, body.name, room);
      // Rights and name are checked by now, so a refused request stores no photo. Waiting here
      // also means that a failed save stops the request before changeRoom alters the room.
      if (photo) await saveRoomPhoto(company, room, photo);
      changeRoom(company, room, body);
      return { room: roomPayload(company, room, me) };
    }),
  ),
];
