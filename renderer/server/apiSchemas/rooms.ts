/*
 * Declares what responses about chat rooms, channels, members, mentions and user search must look
 * like. `chatRoomSchema` is the base that `channelSchema` extends, and the page and list schemas
 * wrap these two in arrays. Objects other than the page of rooms are loose, so undeclared keys
 * reach the caller. Only the user search drops invalid records; in the plain arrays, one bad
 * record refuses the whole response.
 */
import { z } from 'zod';
import {
  anything,
  listOf,
  namedRecordSchema,
  nullishFlag,
  nullishNumber,
  nullishNumberOrText,
  nullishText,
  numberOrText,
  optionalFlag,
  optionalNumber,
  optionalNumberOrText,
  optionalText,
  restrictionSchema,
  text,
  userPayloadSchema,
} from './schemaParts';

/**
 * Only `emoji` may be null. `{ color: null }` fails here and passes only through
 * `safeParseResponse`, which removes the key from a copy first.
 */
const avatarSchema = z.looseObject({
  emoji: nullishText,
  color: optionalText,
  source: optionalText,
});

/**
 * No field is required, so even an empty object is a valid preview. A room's
 * `last_message_preview` may also be plain text, so readers must check which form they have.
 */
const messagePreviewSchema = z.looseObject({
  id: nullishNumberOrText,
  user_id: nullishNumberOrText,
  body: nullishText,
  user_name: nullishText,
  created_at: nullishText,
  has_attachments: nullishFlag,
});

/**
 * A direct chat, a group, a channel or the user's notes to self. The `other_user_…` fields describe the other person of
 * a direct chat.
 */
export const chatRoomSchema = z.looseObject({
  id: numberOrText,
  room_type: nullishText,
  name: nullishText,
  display_name: nullishText,
  topic: nullishText,
  avatar: avatarSchema.nullish(),
  image_url: nullishText,
  photo: nullishText,
  photo_50x50: nullishText,
  created_by_id: nullishNumberOrText,
  updated_at: nullishNumberOrText,
  room_group_id: nullishNumber,
  huddle_type: nullishText,
  lookahead_value: nullishText,
  is_note_to_self: optionalFlag,
  is_dirty: nullishFlag,

  other_user_id: nullishNumberOrText,
  other_user_name: nullishText,
  other_user_avatar_url: nullishText,
  other_user_avatar_updated_at: nullishNumberOrText,
  other_user_presence: nullishText,
  other_user_online: nullishFlag,
  device_sub_status: anything,

  last_message_id: nullishNumberOrText,
  last_message_at: nullishNumberOrText,
  last_message_preview: z.union([text, messagePreviewSchema]).nullish(),
  is_unread: optionalFlag,
  unread_count: nullishNumber,
  has_important_messages: optionalFlag,
  important_message_count: nullishNumber,
  has_read_receipt_messages: optionalFlag,
  read_receipt_message_count: nullishNumber,
  has_self_mention: optionalFlag,
  has_reply_to_me: optionalFlag,

  is_pinned: optionalFlag,
  pinned_at: nullishText,
  is_muted: optionalFlag,
  mute_end_time: nullishNumberOrText,

  is_team_admin: optionalFlag,
  is_room_admin: optionalFlag,
  im_permission: anything,
  can_send_im: nullishFlag,
  can_send_important_msg: nullishFlag,
  can_upload_file: nullishFlag,
  can_add_members: nullishFlag,
  can_see_members: nullishFlag,
  can_delete_self_message: optionalFlag,
  can_delete_other_message: optionalFlag,
  enable_chat_reaction: optionalFlag,
  ask_ai_proactive_enabled: optionalFlag,
  ack_restriction: restrictionSchema.nullish(),
  read_receipt_restriction: restrictionSchema.nullish(),
});

/**
 * `rooms` must be present, though it may be empty. `z.object` drops other keys next to `rooms` and
 * `meta`, so a new key of the page has to be declared here before callers can see it.
 */
export const roomPageSchema = z.object({
  rooms: z.array(chatRoomSchema),
  meta: z
    .looseObject({
      current_page: optionalNumber,
      per_page: optionalNumber,
      total_count: optionalNumber,
      total_pages: optionalNumber,
    })
    .optional(),
});

/**
 * Extending keeps the base loose. A channel without `joined` is valid, so a missing value has to
 * be handled as well as true and false.
 */
export const channelSchema = chatRoomSchema.extend({
  joined: optionalFlag,
  join_restriction: restrictionSchema.nullish(),
});

/**
 * An empty `channels` list is valid but a missing one isn't, so a response of another shape can't
 * pass for a list without channels.
 */
export const channelListSchema = z.looseObject({
  channels: z.array(channelSchema),
  meta: z
    .looseObject({
      counts: z.looseObject({ all: optionalNumber, mine: optionalNumber, archived: optionalNumber }).optional(),
      filter: optionalText,
      sort: optionalText,
      q: nullishText,
      page: optionalNumber,
      per_page: optionalNumber,
      has_more: optionalFlag,
    })
    .optional(),
});

export const channelResponseSchema = z.looseObject({ channel: channelSchema });

export const similarChannelsSchema = z.looseObject({
  channels: z.array(
    z.looseObject({
      id: numberOrText,
      name: nullishText,
      topic: nullishText,
      is_public: optionalFlag,
      joined: optionalFlag,
      member_count: nullishNumber,
    }),
  ),
});

/**
 * Carries `is_private`, where `similarChannelsSchema` has `is_public`. Both are optional and the
 * objects are loose, so a response of the wrong kind would still parse.
 */
export const mentionableChannelsSchema = z.looseObject({
  channels: z.array(
    z.looseObject({
      id: numberOrText,
      name: nullishText,
      is_private: optionalFlag,
      joined: optionalFlag,
      archived: optionalFlag,
    }),
  ),
});

/** The groups that a channel can follow. Their people become members of the channel. */
export const channelGroupsSchema = z.looseObject({
  groups: z.array(namedRecordSchema),
  has_more: optionalFlag,
});

/**
 * A member may come without `user` and `user_id`; only `id` is certain.
 */
export const roomMemberSchema = z.looseObject({
  id: numberOrText,
  user_id: nullishNumberOrText,
  user: userPayloadSchema.optional(),
  role: nullishText,
  is_admin: optionalFlag,
  joined_at: nullishNumberOrText,
  created_at: nullishNumberOrText,
  muted_until: nullishNumberOrText,
  last_read_message_id: nullishNumberOrText,
});

/**
 * The response is a bare array, without an object around it.
 */
export const roomMembersSchema = z.array(roomMemberSchema);

/** A person, a group, or a word that mentions many people at once, such as "channel". Such a word has no ID. */
export const mentionableUserSchema = z.looseObject({
  id: optionalNumberOrText,
  name: optionalText,
  avatar_url: optionalText,
});

const mentionableUserListSchema = z.array(mentionableUserSchema);

/**
 * The result keeps the form in which it arrived, so callers must tell a list from an object with
 * `users`.
 */
export const mentionableUsersSchema = z.union([
  mentionableUserListSchema,
  z.looseObject({ users: mentionableUserListSchema }),
]);

export const userSearchResultSchema = z.looseObject({
  id: numberOrText,
  name: nullishText,
  text: nullishText,
  email: nullishText,
  avatar_url: nullishText,
  meta: anything,
});
export type UserSearchResultPayload = z.infer<typeof userSearchResultSchema>;

/**
 * `results: null` becomes an empty list, but missing `results` stay missing, because `.optional()`
 * is outside `listOf`.
 */
export const userSearchSchema = z.looseObject({
  results: listOf(userSearchResultSchema).optional(),
  pagination: z.looseObject({ more: optionalFlag }).optional(),
});

/**
 * Numbers and strings may be mixed, and `7` and `'7'` both pass unchanged, so bring IDs to one
 * form before comparing them.
 */
export const onlineUsersSchema = z.looseObject({
  online_user_ids: z.array(numberOrText).optional(),
});
