import { memberImportPreviewSchema, memberImportSourcesSchema } from '../apiSchemas/memberImport';
import { mentionableUsersSchema, roomMembersSchema, userSearchSchema } from '../apiSchemas/rooms';
import {
  onShiftLookupSchema,
  onShiftOptionsSchema,
  roomOnShiftPeopleSchema,
  statusResponseSchema,
  type UserStatusPayload,
  userStatusesSchema,
} from '../apiSchemas/roomTools';
import { isPayload } from '../chatAdapters/valueRules';
import { chatV1 } from '../endpoints/chatV1';
import type { Id } from '../endpoints/pathParts';
import type { Cancellation } from '../transport/sendHttp';
import { ask, buildQuery, type Paging, send, sendWithoutResult, type Token, validate } from './serviceAnswers';

export const MAX_STATUS_USER_IDS = 200;

const isId = (number: number): boolean => Number.isFinite(number) && number > 0;

function toId(value: Id | null | undefined): number | undefined {
  const number = Number(value);
  return isId(number) ? number : undefined;
}

export async function listMembers(token: Token, room: Id, { page, perPage }: Paging = {}) {
  const path = chatV1.members(room);
  const query = buildQuery({ page, per_page: perPage });
  const response = await send<'members'>(token, 'GET', path + query, { preserveHttpStatus: true });
  const members = response?.members ?? response;
  return validate(`GET ${path}`, roomMembersSchema, Array.isArray(members) ? members.filter(isPayload) : members);
}

export const addMembers = (token: Token, room: Id, { userIds }: { userIds: readonly Id[] }) =>
  sendWithoutResult(token, 'POST', chatV1.members(room), { user_ids: userIds });

/** `membership` is the ID of the user's membership in the room, not the user's own ID. */
export const updateMember = (token: Token, room: Id, membership: Id, fields: object) =>
  sendWithoutResult(token, 'PUT', chatV1.member(room, membership), fields);

export const removeMember = (token: Token, room: Id, membership: Id) =>
  sendWithoutResult(token, 'DELETE', chatV1.member(room, membership));

export const mentionableUsers = (token: Token, room: Id, text = '') =>
  ask(token, 'GET', chatV1.mentionableUsers(room) + buildQuery({ q: text }), mentionableUsersSchema);

interface UserSearchOptions {
  /** Finds only people who can use the chat. */
  chatUsers?: boolean;
  excludeIds?: readonly Id[];
}

export function searchUsers(
  token: Token,
  text: string,
  cancel?: Cancellation,
  { chatUsers, excludeIds }: UserSearchOptions = {},
) {
  const query = buildQuery({ q: text, chat_users: chatUsers ? 1 : null, exclude_ids: excludeIds?.join(',') });
  return ask(token, 'GET', chatV1.usersSearch + query, userSearchSchema, { cancel });
}

export const getOwnStatus = (token: Token) =>
  ask(token, 'GET', chatV1.status, statusResponseSchema, { preserveHttpStatus: true });

export interface NewStatus {
  emoji?: string | null;
  text?: string | null;
  /** How long the status lasts, for example "1h". If it is set, `expiresAt` is ignored. */
  clearAfter?: string | null;
  expiresAt?: Id | null;
  /** How long do-not-disturb lasts, for example "1h". If it is set, `dndUntil` is ignored. */
  dndFor?: string | null;
  dndUntil?: Id | null;
}

export function setOwnStatus(token: Token, status: NewStatus) {
  const { emoji, text, clearAfter, expiresAt, dndFor, dndUntil } = status;
  const isStatusGiven = emoji !== undefined || text !== undefined;
  const body = {
    ...(isStatusGiven && {
      emoji: emoji ?? '',
      text: text ?? '',
      clear_after: clearAfter || undefined,
      expires_at: (!clearAfter && expiresAt) || undefined,
    }),
    dnd_for: dndFor || undefined,
    dnd_until: (!dndFor && dndUntil) || undefined,
  };
  return ask(token, 'PUT', chatV1.status, statusResponseSchema, { body });
}

export const clearOwnStatus = (token: Token) => ask(token, 'DELETE', chatV1.status, statusResponseSchema);

/** Loads the statuses of at most `MAX_STATUS_USER_IDS` people. For more people, callers must send several requests. */
export async function listUserStatuses(token: Token, userIds: readonly Id[]) {
  const ids = userIds.map(Number).filter(isId).slice(0, MAX_STATUS_USER_IDS);
  if (ids.length === 0) return { statuses: [] as UserStatusPayload[] };
  const path = `${chatV1.usersStatuses}?ids=${ids.join(',')}`;
  return ask(token, 'GET', path, userStatusesSchema, { preserveHttpStatus: true });
}

export const getRoomOnShift = (token: Token, room: Id) =>
  ask(token, 'GET', chatV1.roomOnShift(room), roomOnShiftPeopleSchema);

export const lookupOnShift = (token: Token, { locationId, role }: { locationId?: Id | null; role?: string | null }) =>
  ask(token, 'GET', chatV1.onShift + buildQuery({ location_id: locationId, role }), onShiftLookupSchema);

export const onShiftOptions = (token: Token, { q }: { q?: string } = {}) =>
  ask(token, 'GET', chatV1.onShiftOptions + buildQuery({ q: q?.trim() }), onShiftOptionsSchema);

interface MemberListOptions {
  /** Text with the names, email addresses or employee IDs of the people. */
  content?: string | null;
  /** If set, the members of this room are used instead of the people in `content`. */
  fromRoomId?: Id | null;
  /** The room that the people will be added to. Empty for a new room. */
  roomId?: Id | null;
}

export function readMemberList(token: Token, { content, fromRoomId, roomId }: MemberListOptions) {
  const source = toId(fromRoomId);
  const body = { ...(source ? { from_room_id: source } : { content: content ?? '' }), room_id: toId(roomId) };
  return ask(token, 'POST', chatV1.memberImports, memberImportPreviewSchema, { body, rawAnswer: true });
}

export const listMemberImportSources = (token: Token, { roomId }: { roomId?: Id | null } = {}) =>
  ask(token, 'GET', chatV1.memberImportSources + buildQuery({ room_id: toId(roomId) }), memberImportSourcesSchema);
