/*
 * Builds the requests that find, read, create, join, archive and convert channels. Lookups go
 * through ask with a response schema, while joining and changes go through send, typed only by the
 * keys expected in the answer. The functions share no state: each takes the token and gets its
 * address from chatV1. A channel is read and joined under the channel addresses, but created,
 * archived, converted and shown or hidden under the room addresses.
 */
import {
  channelGroupsSchema,
  channelListSchema,
  channelResponseSchema,
  mentionableChannelsSchema,
  similarChannelsSchema,
} from '../apiSchemas/rooms';
import { toAvatarSuggestion } from '../chatAdapters/channelLook';
import type { ChannelLook } from '../chatAdapters/records';
import { toPermissionCodes } from '../chatAdapters/toPermissionCodes';
import { chatV1 } from '../endpoints/chatV1';
import type { Id } from '../endpoints/pathParts';
import { ask, buildQuery, send, type Token } from './serviceAnswers';

interface ChannelListOptions {
  q?: string;
  filter?: string;
  sort?: string;
  page?: number;
}

/**
 * A search text of spaces only is trimmed to an empty string and then left out of the address, so
 * q ' ' with page 1 asks for ?page=1.
 */
export const listChannels = (token: Token, { q, filter, sort, page }: ChannelListOptions = {}) =>
  ask(token, 'GET', chatV1.channels + buildQuery({ q: q?.trim(), filter, sort, page }), channelListSchema);

export const getChannel = (token: Token, channel: Id) =>
  ask(token, 'GET', chatV1.channel(channel), channelResponseSchema);

export const similarChannels = (token: Token, text: string) =>
  ask(token, 'GET', chatV1.channelsSimilar + buildQuery({ q: text }), similarChannelsSchema);

/** Rejects with the status 404 when the tenant's server is too old for this request. */
export const mentionableChannels = (token: Token, text: string) =>
  ask(token, 'GET', chatV1.channelsMentionable + buildQuery({ q: text }), mentionableChannelsSchema, {
    quiet404: true,
    preserveHttpStatus: true,
  });

export const listChannelGroups = (token: Token, text: string) =>
  ask(token, 'GET', chatV1.channelsGroups + buildQuery({ q: text.trim() }), channelGroupsSchema);

/**
 * The answer is converted by toAvatarSuggestion instead of being checked by a schema. Name ' ops '
 * with topic ' ' asks for ?name=ops only.
 */
export async function suggestChannelAvatar(token: Token, { name, topic }: { name?: string; topic?: string } = {}) {
  const query = buildQuery({ name: name?.trim(), topic: topic?.trim() });
  return toAvatarSuggestion(await send(token, 'GET', chatV1.channelsAvatarSuggestion + query, { quiet404: true }));
}

export const joinChannel = (token: Token, channel: Id) => send<'room'>(token, 'POST', chatV1.channelJoin(channel));

export interface NewChannel {
  name: string;
  topic?: string | null;
  isPublic?: boolean;
  posting?: string;
  /**
   * Ignored as soon as recipientGroupId is set.
   */
  memberUserIds?: readonly Id[];
  /** Set when the channel is created for a whole group of people instead of single members. */
  recipientGroupId?: Id | null;
  permissionCodes?: object | null;
  photoSignedId?: string | null;
  avatar?: Pick<ChannelLook, 'emoji' | 'color'> | null;
}

/**
 * Members are sent either as a group or one by one: memberUserIds [1] with recipientGroupId 3
 * sends only recipient_group_id 3. The avatar is copied field by field, so further properties of
 * the object stay out of the request.
 */
export function createChannel(token: Token, channel: NewChannel) {
  const { memberUserIds = [], recipientGroupId, avatar } = channel;
  const body = {
    room_type: 'channel',
    name: channel.name,
    is_public: channel.isPublic,
    posting: channel.posting,
    topic: channel.topic?.trim() || undefined,
    recipient_group_id: recipientGroupId ?? undefined,
    member_user_ids: recipientGroupId == null && memberUserIds.length > 0 ? memberUserIds : undefined,
    ...toPermissionCodes(channel.permissionCodes),
    photo_signed_id: channel.photoSignedId?.trim() || undefined,
    avatar: avatar ? { emoji: avatar.emoji, color: avatar.color } : undefined,
  };
  return send<'room' | 'photo_error' | 'members_sync'>(token, 'POST', chatV1.rooms, { body });
}

export const setChannelVisibility = (token: Token, room: Id, isPublic: boolean) =>
  send<'room'>(token, 'PATCH', chatV1.roomVisibility(room), { body: { is_public: isPublic } });

export const archiveChannel = (token: Token, room: Id) => send<'room'>(token, 'POST', chatV1.roomArchive(room));
/**
 * Uses the same address as archiving; only the method tells the two apart.
 */
export const restoreChannel = (token: Token, room: Id) => send<'room'>(token, 'DELETE', chatV1.roomArchive(room));

export function convertGroupToChannel(
  token: Token,
  room: Id,
  { name, userIds = [] }: { name: string; userIds?: readonly Id[] },
) {
  // An empty list is left out of the body instead of being sent as [].
  const body = { name, user_ids: userIds.length > 0 ? userIds : undefined };
  return send<'room' | 'members_error'>(token, 'POST', chatV1.convertToChannel(room), { body });
}
