/*
 * Describes with Zod what the server sends about chat: messages, media, threads, mentions,
 * acknowledgements, translations and search results. Small schemas are built into larger ones, so
 * `chatMessageSchema` holds attachments, reactions, quotes and thread details, and the lists and
 * pages hold `chatMessageSchema`. A part that fails its check therefore fails the message around
 * it, and a failing message fails its whole list. The objects are loose, so keys that aren't
 * declared here survive parsing unchecked. After a message is sent, `sendMessageResponseSchema`
 * accepts three response shapes, and `storedMessageOf` reduces them to a stored message or null.
 */
import { z } from 'zod';
import {
  anything,
  flag,
  listOf,
  nullishFlag,
  nullishNumber,
  nullishNumberOrText,
  nullishRecord,
  nullishText,
  numberOrText,
  optionalFlag,
  optionalNumber,
  optionalNumberOrText,
  optionalText,
  paginationMetaSchema,
  text,
} from './schemaParts';

/**
 * An entry can name one user in `user_id` or several in `user_ids`. Neither is required, nor is
 * `emoji` or `key`, so code that reads a reaction has to handle both forms and their absence.
 */
export const chatReactionSchema = z.looseObject({
  id: optionalNumberOrText,
  emoji: optionalText,
  key: optionalText,
  user_id: optionalNumberOrText,
  user_ids: z.array(numberOrText).optional(),
  created_at: nullishNumberOrText,
});

/**
 * No field is required, but the two enums are strict when they have a value: a `media_type` of
 * 'audio' fails the media object, and with it the message that carries it. A new type or
 * processing status has to be added here before the server may send it.
 */
export const chatMediaSchema = z.looseObject({
  id: optionalNumberOrText,
  media_type: z.enum(['image', 'gif', 'video', 'file']).nullish(),
  mime_type: nullishText,
  filename: nullishText,
  byte_size: nullishNumber,
  width_px: nullishNumber,
  height_px: nullishNumber,
  duration_seconds: nullishNumber,
  processing_status: z.enum(['pending', 'ready', 'failed']).nullish(),
  url: nullishText,
  thumbnail_url: nullishText,
  preview_url: nullishText,
  playback_url: nullishText,
  hls_playlist_url: nullishText,
  subtitle_url: nullishText,
});

/**
 * Adds a second set of names to the media fields, such as `name` beside `filename`, `content_type`
 * beside `mime_type` and `size` beside `byte_size`. The schema neither merges them nor prefers
 * one, so the reader has to choose. Extending a loose object keeps it loose.
 */
export const chatAttachmentSchema = chatMediaSchema.extend({
  name: nullishText,
  content_type: nullishText,
  size: nullishNumber,
  short_url: nullishText,
  download_url: nullishText,
  stream_url: nullishText,
  mlink: nullishText,
});

/** A shortened copy of the message that another one quotes or replies to. */
export const quotedMessageSchema = z.looseObject({
  id: nullishNumberOrText,
  body: nullishText,
  message: nullishText,
  user_id: nullishNumberOrText,
  user_name: nullishText,
  created_at: nullishNumberOrText,
  ack_type: nullishText,
  deleted: optionalFlag,
  attachment: chatAttachmentSchema.nullish(),
});

/**
 * Used for the repliers in a message's thread summary and in the thread list. The ID is the one
 * required field, and because both places use a plain array, one replier without an ID fails the
 * object around it.
 */
export const replierSchema = z.looseObject({
  id: numberOrText,
  name: nullishText,
  avatar_url: nullishText,
  avatar_updated_at: nullishNumberOrText,
});

/** Summary of a thread, sent with its first message. */
export const threadInfoSchema = z.looseObject({
  reply_count: optionalNumber,
  last_reply_at: nullishNumberOrText,
  repliers: z.array(replierSchema).optional(),
  following: optionalFlag,
});

/**
 * Shared by `reactions` and `reaction_data`, so both names accept the same entries. The list may
 * be missing, but `optional()` doesn't let null through.
 */
const reactionList = z.array(chatReactionSchema).optional();
/**
 * Shared by `parent`, `parent_message` and `reply`. A quoted message declares no quote of its own,
 * so checking stops after one level; a deeper quote would be kept as an undeclared key.
 */
const nullishQuotedMessage = quotedMessageSchema.nullish();

/**
 * Only `id` is required, so one schema covers system messages, deleted or partial ones and those
 * from push events. Several values have alternative names, such as `body` and `message` or
 * `user_id` and `sender_id`, and nothing here ensures that at least one of them is present.
 */
export const chatMessageSchema = z.looseObject({
  id: numberOrText,
  client_uuid: nullishText,
  room_id: nullishNumberOrText,
  team_id: nullishNumberOrText,
  message_type: nullishText,
  message_sub_type: nullishText,
  body: nullishText,
  message: nullishText,
  mention_tags: anything,
  metadata: nullishRecord,
  is_important: optionalFlag,
  is_system: optionalFlag,
  system_kind: nullishText,
  system_params: nullishRecord,

  user_id: nullishNumberOrText,
  sender_id: nullishNumberOrText,
  user_name: nullishText,
  user_avatar_url: nullishText,
  user_avatar_updated_at: nullishNumberOrText,
  user_designation: nullishText,

  created_at: nullishNumberOrText,
  updated_at: nullishNumberOrText,
  edited_at: nullishNumberOrText,
  delivered_at: nullishNumberOrText,
  is_edited: optionalFlag,
  is_send_failed: optionalFlag,
  is_delivered: nullishFlag,
  is_seen: optionalFlag,
  is_read_receipt: optionalFlag,

  ack_type: nullishText,
  is_acked: optionalFlag,
  msg_ack_at: nullishNumberOrText,
  last_acknowledged_at: nullishNumberOrText,
  workflow_participants_count: nullishNumber,

  attachment: chatAttachmentSchema.nullish(),
  attachments: z.array(chatAttachmentSchema).optional(),
  reactions: reactionList,
  reaction_data: reactionList,
  parent: nullishQuotedMessage,
  parent_message: nullishQuotedMessage,
  reply: nullishQuotedMessage,
  thread: threadInfoSchema.nullish(),
  in_thread: optionalFlag,
  thread_only: optionalFlag,
  ai_affordances: anything,
});
/**
 * Follows the schema, so a field added there appears here too. Because the object is loose, the
 * type also admits other keys as `unknown`: a misspelt field name gives an unknown value instead
 * of an error about a missing property.
 */
export type ChatMessagePayload = z.infer<typeof chatMessageSchema>;

/** The server sends messages either as this plain list or as a `messagePageSchema`. */
export const messageListSchema = z.array(chatMessageSchema);
/**
 * Only the list is required. An empty `messages` array is valid, and `oldest_message_id` can then
 * be null or missing.
 */
export const messagePageSchema = z.looseObject({
  messages: messageListSchema,
  has_more: optionalFlag,
  oldest_message_id: nullishNumberOrText,
});

/** The payload of the push event "message:created". */
export const messageCreatedSchema = chatMessageSchema.extend({
  roomId: nullishNumberOrText,
  client_message_id: nullishText,
  author_is_ai: optionalFlag,
});

/** Response to a sent message that the server has accepted but not stored yet. */
export const queuedSendSchema = z.looseObject({
  status: z.literal('queued'),
  client_uuid: nullishText,
  room_id: optionalNumberOrText,
});

/**
 * The union takes the first schema that matches, so the order matters. A response with the status
 * 'queued' is settled by the first one; a bare message has no such status and matches the second
 * by its ID. `{ message: { id: 5 } }` has no ID at the top level, so it falls through to the
 * third.
 */
export const sendMessageResponseSchema = z.union([
  queuedSendSchema,
  chatMessageSchema,
  z.looseObject({ message: chatMessageSchema }),
]);

/**
 * Returns the stored message from the response to a sent message. Null when the server has not stored the message yet.
 */
export function storedMessageOf(response: unknown): ChatMessagePayload | null {
  // The cast checks nothing at run time. The optional chaining below makes null and undefined
  // usable as input, and for a plain string `message` is simply undefined, so those inputs end in
  // a null result instead of an exception.
  const outer = response as { message?: unknown } | null | undefined;
  // The stored message is either the response's `message` field or the response itself. In the second case, the
  // `message` field can be a text.
  const wrapped = typeof outer?.message === 'object' ? outer.message : null;
  // `typeof null` is also 'object', so a response with `message: null` leaves `wrapped` null, and
  // `??` then falls back to the response itself.
  const message = (wrapped ?? outer) as ChatMessagePayload | null | undefined;
  // An ID alone isn't enough; a text or a creation time must come with it. `{ id: 7 }` gives null,
  // while `{ id: 7, body: '' }` counts as stored because an empty text isn't null, and `{ id: 7,
  // body: null, created_at: 1000 }` counts through its time.
  const isStored = message?.id != null && (message.body ?? message.created_at) != null;
  // TypeScript knows that `message` isn't null here only because `isStored` and `message` are both
  // constants. With `let`, the condition would no longer narrow the type.
  return isStored ? message : null;
}

/**
 * Gives the same answer as `storedMessageOf` without the message, so both stay in step when the
 * conditions for a stored message change.
 */
export const isServerMessage = (response: unknown): boolean => storedMessageOf(response) !== null;

/**
 * The upload can't go on without an address, so `upload_url` is required here, unlike the
 * addresses inside `media`.
 */
export const mediaCreateSchema = z.looseObject({
  media: chatMediaSchema,
  upload_url: text,
  storage_key: optionalText,
  /** Seconds until the upload URL expires. */
  expires_in: optionalNumber,
});

export const mediaCompleteSchema = z.looseObject({ media: chatMediaSchema });

/**
 * `parent` and `replies` use the full message schema, so one reply without an ID fails the whole
 * response. In `summary`, `text` is shorthand for a key of that name checked by the schema of that
 * name.
 */
export const threadResponseSchema = z.looseObject({
  parent: chatMessageSchema,
  replies: messageListSchema,
  reply_count: optionalNumber,
  has_more: optionalFlag,
  following: optionalFlag,
  oldest_message_id: nullishNumberOrText,
  last_read_reply_id: nullishNumberOrText,
  summary: z.looseObject({ text, updated_at: nullishText }).nullish(),
});

/**
 * A reduced message for previews in the thread list. It has flags such as `has_attachments` in
 * place of the attachments themselves.
 */
export const latestReplySchema = z.looseObject({
  id: numberOrText,
  user_id: nullishNumberOrText,
  user_name: nullishText,
  user_avatar_url: nullishText,
  user_avatar_updated_at: nullishNumberOrText,
  created_at: nullishNumberOrText,
  body: nullishText,
  /** True when the user may not see the text of this reply. */
  body_masked: optionalFlag,
  has_attachments: optionalFlag,
  is_system: optionalFlag,
  author_is_ai: optionalFlag,
});

/**
 * Each thread needs a valid `root` and a `room` with an ID. The threads are in a plain array, so
 * one that lacks either fails the whole list instead of being left out.
 */
export const threadListSchema = z.looseObject({
  threads: z.array(
    z.looseObject({
      root: chatMessageSchema,
      room: z.looseObject({
        id: numberOrText,
        name: nullishText,
        room_type: nullishText,
        is_public: optionalFlag,
      }),
      reply_count: optionalNumber,
      unread: optionalNumber,
      last_reply_at: nullishNumberOrText,
      repliers: z.array(replierSchema).optional(),
      latest_replies: z.array(latestReplySchema).optional(),
    }),
  ),
  unread_thread_count: optionalNumber,
  total_count: optionalNumber,
  next_before: nullishNumberOrText,
});

/**
 * `following` is required because it is the answer itself; the ID of the thread's first message
 * may be missing.
 */
export const threadFollowSchema = z.looseObject({
  root_id: optionalNumberOrText,
  following: flag,
});

export const mentionListSchema = z.looseObject({
  mentions: z.array(
    z.looseObject({
      id: numberOrText,
      message_id: nullishNumberOrText,
      thread_root_id: nullishNumberOrText,
      thread_only: optionalFlag,
      user_id: nullishNumberOrText,
      sender_id: nullishNumberOrText,
      sender_name: nullishText,
      sender_avatar_url: nullishText,
      sender_avatar_updated_at: nullishNumberOrText,
      body_excerpt: nullishText,
      created_at: nullishNumberOrText,
      unread: optionalFlag,
      room_id: nullishNumberOrText,
      room_name: nullishText,
      room_type: nullishText,
      room_accessible: optionalFlag,
    }),
  ),
  has_more: optionalFlag,
  oldest_mention_id: nullishNumberOrText,
  unread_count: optionalNumber,
});

export const acknowledgeResponseSchema = z.looseObject({
  message_id: numberOrText,
  acknowledged_at: nullishNumberOrText,
  workflow_participants_count: optionalNumber,
  ack_eligible_count: optionalNumber,
  /** True when the message had already been acknowledged, so that nothing has changed. */
  noop: optionalFlag,
  message: anything,
});

/**
 * Serves both lists of the report below. `acknowledged_at` may be null or missing, which lets the
 * same schema describe people who haven't acknowledged yet.
 */
export const ackPersonSchema = z.looseObject({
  user_id: numberOrText,
  name: optionalText,
  avatar_url: nullishText,
  acknowledged_at: nullishNumberOrText,
});

/**
 * Both lists are required, so a report in which nobody is pending has to send an empty `pending`
 * array instead of omitting it.
 */
export const ackReportSchema = z.looseObject({
  message_id: numberOrText,
  ack_type: nullishText,
  acknowledged: z.array(ackPersonSchema),
  pending: z.array(ackPersonSchema),
});

export const translateResponseSchema = z.looseObject({
  ok: optionalFlag,
  translated: optionalFlag,
  message_id: optionalNumberOrText,
  language: optionalText,
  source_language: nullishText,
  provider: nullishText,
  body: optionalText,
  message: nullishText,
});

export const importantMessagesSchema = z.looseObject({ messages: messageListSchema });

/**
 * The files can have any shape here, so whoever reads them has to check each one first.
 */
export const roomFilesSchema = z.looseObject({
  files: z.array(z.unknown()).optional(),
  meta: paginationMetaSchema.optional(),
});

/** A message that matches the search, inside a found conversation. */
export const matchingMessageSchema = z.looseObject({
  id: numberOrText,
  user_id: nullishNumberOrText,
  parent_message_id: nullishNumberOrText,
  created_at: nullishText,
  /** Part of the message's text, in which HTML tags highlight the match. */
  snippet_html: nullishText,
});

/** A found message, thread or conversation, depending on `kind`. */
export const chatSearchResultSchema = z.looseObject({
  id: numberOrText,
  kind: nullishText,
  room_id: nullishNumberOrText,
  room_name: nullishText,
  joined: nullishFlag,
  user_id: nullishNumberOrText,
  parent_message_id: nullishNumberOrText,
  thread_root_id: nullishNumberOrText,
  body: nullishText,
  snippet_html: nullishText,
  created_at: nullishText,
  last_message_at: nullishText,
  reply_count: nullishNumber,
  message_count: nullishNumber,
  matching_messages: listOf(matchingMessageSchema).nullish(),
});
export type ChatSearchResultPayload = z.infer<typeof chatSearchResultSchema>;

/**
 * `listOf` leaves out entries that fail their check, so a result without an ID disappears while
 * the others remain. This differs from the message lists above, where one bad entry fails
 * everything.
 */
export const chatSearchSchema = z.looseObject({
  results: listOf(chatSearchResultSchema).optional(),
  query: optionalText,
  mode: optionalText,
  has_more: optionalFlag,
  /**
   * True when the server can search by meaning instead of words. `semantic_attempted` is true when it has tried this
   * for this search.
   */
  semantic_available: optionalFlag,
  semantic_attempted: optionalFlag,
});
