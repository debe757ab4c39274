/*
 * Reads, creates and changes chat rooms, together with the user's read state, pins, muting,
 * notifications and groups for them. Each function takes its path from `chatV1` and differs mainly
 * in what happens to the response: `ask` checks it against a schema, `send` hands it over
 * unchecked, and `sendWithoutResult` drops it. `showRoom` and `createRoom` call `send` and then
 * `validate` themselves, because the room can be the response itself or its `room` field. Nothing
 * is stored between calls.
 */
import { z } from 'zod';
import { chatRoomSchema, roomPageSchema } from '../apiSchemas/rooms';
import { roomNotificationsSchema } from '../apiSchemas/roomTools';
import type { NotifyLevel } from '../chatAdapters/records';
import { chatV1 } from '../endpoints/chatV1';
import type { Id } from '../endpoints/pathParts';
import { ask, buildQuery, type Paging, send, sendWithoutResult, type Token, validate } from './serviceAnswers';

/**
 * `room` is optional, so a response without it passes the check without a log entry, and the
 * functions that unwrap it return undefined.
 */
const roomResponseSchema = z.looseObject({ room: chatRoomSchema.optional() });

interface RoomListOptions extends Paging {
  scope?: string;
  q?: string;
  includeNoteToSelf?: boolean;
}

export const listRooms = (token: Token, { scope, page, perPage, q, includeNoteToSelf }: RoomListOptions = {}) => {
  // The search text is trimmed first, so text made up of spaces is dropped by `buildQuery` like a
  // missing one. For example, `{ q: ' ops ', page: 2 }` gives `?page=2&q=ops`.
  const query = { scope, page, per_page: perPage, q: q?.trim(), include_note_to_self: includeNoteToSelf || null };
  return ask(token, 'GET', chatV1.rooms + buildQuery(query), roomPageSchema);
};

export const openNoteToSelf = async (token: Token) =>
  (await ask(token, 'POST', chatV1.noteToSelf, roomResponseSchema))?.room;

/**
 * `listMessages` accepts these options too, but builds its own query. A new option takes effect
 * only where it is added to the query, here and there.
 */
export interface RoomReadOptions {
  beforeId?: Id | null;
  aroundId?: Id | null;
  limit?: number;
  threads?: boolean;
  /** False if the server must not mark the room as read. */
  markRead?: boolean;
}

/**
 * Returns the whole response, which has several forms. The list of messages is the response itself, its `messages` or
 * its `room.messages`.
 */
export async function showRoom(
  token: Token,
  room: Id,
  { beforeId, aroundId, limit, threads, markRead }: RoomReadOptions = {},
): Promise<unknown> {
  const path = chatV1.room(room);
  // Thread replies are requested on every call here, whereas `listMessages` leaves that to its
  // caller.
  const query = buildQuery({
    before_id: beforeId,
    around_id: aroundId,
    limit,
    include_thread_replies: true,
    threads: threads || null,
    mark_read: markRead === false ? false : null,
  });
  const response = await send<'room'>(token, 'GET', path + query);
  // The result is dropped on purpose: this call only logs a room that doesn't match the schema.
  // Callers get the whole response, since the messages can lie outside `room`.
  validate(`GET ${path}`, chatRoomSchema, response?.room ?? response);
  return response;
}

/** Loads the room without marking it as read. */
export const getRoom = async (token: Token, room: Id) =>
  (await ask(token, 'GET', chatV1.room(room) + buildQuery({ mark_read: false, limit: 1 }), roomResponseSchema))?.room;

interface NewRoom {
  roomType: string;
  name?: string | null;
  memberUserIds?: readonly (Id | null | undefined)[];
}

/** Creates a room. For a direct chat that already exists, the server returns the existing one. */
export async function createRoom(token: Token, { roomType, name, memberUserIds = [] }: NewRoom) {
  // Gaps must be removed before the members are counted. For example, `[null, 5]` becomes `[5]`,
  // which counts as one member for a direct chat.
  const members = memberUserIds.filter((id) => id != null && id !== '');
  // Only a direct room with exactly one remaining member gets `other_user_id`. That person is
  // listed in `member_user_ids` as well.
  const isDirect = roomType.toLowerCase() === 'direct' && members.length === 1;
  const body = {
    room_type: roomType,
    name: name ?? undefined,
    member_user_ids: members.length > 0 ? members : undefined,
    other_user_id: isDirect ? members[0] : undefined,
  };
  const response = await send<'room'>(token, 'POST', chatV1.rooms, { body });
  // Accepts both `{ room: … }` and a bare room, and gives callers the room in either case.
  return validate(`POST ${chatV1.rooms}`, chatRoomSchema, response?.room ?? response);
}

export function startChat(
  token: Token,
  userIds: readonly Id[],
  name?: string | null,
  isAlwaysNew = false,
  extraFields: object = {},
  photoSignedId?: string | null,
) {
  // The order matters. `extraFields` comes after the named fields and replaces those with the same
  // key, so a `name` in it wins over the parameter. The photo comes last, so a `photoSignedId`
  // that isn't blank wins over one in `extraFields`.
  const body = {
    selected_user_ids: userIds,
    name: name?.trim() || undefined,
    create_new_conv_always: isAlwaysNew || undefined,
    ...extraFields,
    ...(photoSignedId?.trim() && { photo_signed_id: photoSignedId.trim() }),
  };
  // `rawAnswer` keeps the whole response, because callers also need `created` and `photo_error`,
  // which stand beside `room`.
  return send<'room' | 'created' | 'photo_error'>(token, 'POST', chatV1.startChat, { body, rawAnswer: true });
}

export const updateRoom = (token: Token, room: Id, fields: object) =>
  sendWithoutResult(token, 'PUT', chatV1.room(room), fields);

export function updateRoomPhoto(token: Token, room: Id, photo: Blob, name?: string | null): Promise<void> {
  // JSON can't carry the bytes of a `Blob`, so this sends a form to the path that `updateRoom`
  // uses with plain fields. Without a name, the form has no `name` entry.
  const form = new FormData();
  form.append('photo', photo);
  if (name) form.append('name', name);
  return sendWithoutResult(token, 'PUT', chatV1.room(room), form);
}

/**
 * Uses PATCH where `updateRoom` uses PUT, and returns the unchecked response instead of dropping
 * it.
 */
export const updateRoomDetails = (token: Token, room: Id, fields: object) =>
  send<'room'>(token, 'PATCH', chatV1.room(room), { body: fields });

/**
 * `for_all` is sent only when it is true. False and undefined produce the same request.
 */
export const deleteRoom = (token: Token, room: Id, { forAll }: { forAll?: boolean } = {}) =>
  sendWithoutResult(token, 'DELETE', chatV1.room(room) + buildQuery({ for_all: forAll || null }));

export const markRead = (token: Token, room: Id) => sendWithoutResult(token, 'PATCH', chatV1.markRead(room));
export const markAllRoomsRead = (token: Token) => send<'room_ids'>(token, 'POST', chatV1.markAllRead);

export const pinRoom = (token: Token, room: Id) => sendWithoutResult(token, 'POST', chatV1.pin(room));
export const unpinRoom = (token: Token, room: Id) => sendWithoutResult(token, 'DELETE', chatV1.unpin(room));

/** Without `mutedUntil`, the room stays muted until the user unmutes it. */
export const muteRoom = (token: Token, room: Id, mutedUntil?: Id | null) =>
  sendWithoutResult(token, 'POST', chatV1.mute(room), { muted_until: mutedUntil || undefined });

export const unmuteRoom = (token: Token, room: Id) => sendWithoutResult(token, 'DELETE', chatV1.unmute(room));

/**
 * These are only the names that callers may read. Their values have the type `unknown` and must be
 * checked before use.
 */
type PermissionMembers = 'is_room_admin' | 'is_team_admin' | 'settings' | 'capabilities';

export const getRoomPermissions = (token: Token, room: Id) =>
  send<PermissionMembers>(token, 'GET', chatV1.roomPermissions(room));

export const updateRoomPermissions = (token: Token, room: Id, fields: object) =>
  send<PermissionMembers>(token, 'PATCH', chatV1.roomPermissions(room), { body: fields });

/** Sets how the user is notified of the room's messages. "default" deletes their choice. */
export const setRoomNotifyLevel = (token: Token, room: Id, level: NotifyLevel | 'default') =>
  ask(token, 'PATCH', chatV1.roomNotifications(room), roomNotificationsSchema, { body: { level } });

/**
 * The first page is requested without a `page` parameter, while `page: 2` gives `?page=2`.
 */
export const listDeletedRooms = (token: Token, { page = 1 }: { page?: number } = {}) =>
  send<'deleted_rooms' | 'scope' | 'restore_window_days' | 'page' | 'has_more'>(
    token,
    'GET',
    chatV1.deletedRooms + buildQuery({ page: page > 1 ? page : null }),
  );

export const restoreDeletedRoom = (token: Token, room: Id) =>
  send<'restored'>(token, 'POST', chatV1.deletedRoomRestore(room));

export const listRoomGroups = (token: Token) => send<'room_groups'>(token, 'GET', chatV1.roomGroups);

export const createRoomGroup = (token: Token, name: string) =>
  send<'room_group'>(token, 'POST', chatV1.roomGroups, { body: { name } });

export const updateRoomGroup = (token: Token, group: Id, fields: object) =>
  send<'room_group'>(token, 'PATCH', chatV1.roomGroup(group), { body: fields });

/**
 * With `never`, the result type has no named fields, so callers can't rely on the content of the
 * response.
 */
export const deleteRoomGroup = (token: Token, group: Id) => send<never>(token, 'DELETE', chatV1.roomGroup(group));

/**
 * Moves a room to one of the groups that the user has created in the chat list. Without a `group`, removes the room
 * from its group.
 */
export const setRoomGroup = (token: Token, room: Id, group?: Id | null) =>
  group == null
    ? send<never>(token, 'DELETE', chatV1.roomGroupAssignment(room))
    : send<never>(token, 'PUT', chatV1.roomGroupAssignment(room), { body: { room_group_id: group } });
