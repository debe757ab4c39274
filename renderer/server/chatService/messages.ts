/*
 * Sends the chat requests that concern messages: reading, writing, searching, acknowledging and
 * reacting to them, and registering their media. The functions keep no state, so the token and the
 * IDs come with each call. Where one response schema is enough, `ask` sends the request and checks
 * the response, while `sendWithoutResult` drops the response. `listMessages` sends and validates
 * in separate steps because the server answers in two forms. `readOneMessage` builds on it: it
 * asks for the message alone first and then looks among its neighbours.
 */
import {
  acknowledgeResponseSchema,
  ackReportSchema,
  type ChatMessagePayload,
  chatMessageSchema,
  chatSearchSchema,
  importantMessagesSchema,
  mediaCompleteSchema,
  mediaCreateSchema,
  messageListSchema,
  messagePageSchema,
  roomFilesSchema,
  sendMessageResponseSchema,
  translateResponseSchema,
} from '../apiSchemas/messages';
import { cardDecideResponseSchema } from '../apiSchemas/roomTools';
import { toServerRefusal } from '../chatAdapters/failures';
import { isPayload } from '../chatAdapters/valueRules';
import { chatV1 } from '../endpoints/chatV1';
import type { Id } from '../endpoints/pathParts';
import type { Cancellation } from '../transport/sendHttp';
import { getMessage } from './composerExtras';
import type { RoomReadOptions } from './rooms';
import { ask, buildQuery, type Paging, send, sendWithoutResult, type Token, validate } from './serviceAnswers';

/**
 * `hasMore` and `oldestMessageId` are undefined when the server sends a plain list. Undefined
 * therefore means unknown, not that the last page is reached.
 */
interface MessagePage {
  messages: ChatMessagePayload[];
  hasMore?: boolean;
  oldestMessageId?: Id | null;
}

interface MessageListOptions extends RoomReadOptions {
  afterId?: Id | null;
  includeThreadReplies?: boolean;
}

/** Rejects with the status 404 and no error code when the tenant's server is too old for this request. */
export async function listMessages(
  token: Token,
  room: Id,
  options: MessageListOptions = {},
): Promise<MessagePage | undefined> {
  const path = chatV1.messages(room);
  // `buildQuery` drops null but keeps false, so `|| null` leaves out a flag that isn't set.
  // `mark_read` works the other way round and is sent only as false. For example, `{ limit: 2,
  // markRead: false }` gives `?limit=2&mark_read=false`.
  const query = buildQuery({
    before_id: options.beforeId,
    after_id: options.afterId,
    around_id: options.aroundId,
    limit: options.limit,
    include_thread_replies: options.includeThreadReplies || null,
    threads: options.threads || null,
    mark_read: options.markRead === false ? false : null,
  });
  const response = await send<never>(token, 'GET', path + query, { preserveHttpStatus: true });
  // The form of the response decides which schema applies, so this check must come before the
  // validation.
  if (Array.isArray(response)) return { messages: validate(`GET ${path}`, messageListSchema, response) ?? [] };
  const page = validate(`GET ${path}`, messagePageSchema, response);
  // `validate` returns a mismatching response unchanged, so `messages` can still be missing or
  // something other than a list. Undefined tells callers that there was no usable answer, which
  // differs from an empty list. `readOneMessage` depends on that difference.
  if (!Array.isArray(page?.messages)) return undefined;
  return { messages: page.messages, hasMore: page.has_more, oldestMessageId: page.oldest_message_id };
}

/** Keyed by the app's own code for a requested acknowledgement. The values are the server's names. */
const ACK_TYPES: Readonly<Record<string, string>> = { T: 'important', R: 'read_receipt', D: 'read_receipt' };

interface NewMessage {
  body?: string;
  parentMessageId?: Id | null;
  clientUuid?: string;
  mediaIds?: readonly Id[];
  ackType?: string | null;
  inThread?: boolean;
  alsoSendToChannel?: boolean;
  /** The backup person, who is notified if somebody hasn't acknowledged an important message in time. */
  escalateToUserId?: Id | null;
  escalateAfterMinutes?: Id | null;
}

export function sendMessage(token: Token, room: Id, message: NewMessage) {
  const { mediaIds = [], escalateToUserId, escalateAfterMinutes } = message;
  // Without a matching code, `ackType` is undefined. 'R' and 'D' both end up as 'read_receipt'.
  const ackType = ACK_TYPES[message.ackType ?? ''];
  // Escalation needs an important message, a person and a time. With the code 'R', both escalation
  // fields are left out even if the caller has set them.
  const isEscalated = ackType === 'important' && escalateToUserId != null && escalateAfterMinutes != null;
  // With media, `body` is a string even if the caller gave no text, and `media_ids` appears only
  // if there is at least one ID. `also_send_to_channel` accompanies `in_thread` as an explicit
  // true or false. Outside a thread, `alsoSendToChannel` has no effect.
  const body = {
    ...(mediaIds.length > 0 ? { body: message.body ?? '', media_ids: mediaIds } : { body: message.body }),
    parent_message_id: message.parentMessageId ?? undefined,
    client_uuid: message.clientUuid,
    ack_type: ackType,
    ...(message.inThread && { in_thread: true, also_send_to_channel: message.alsoSendToChannel === true }),
    ...(isEscalated && {
      escalate_to_user_id: Number(escalateToUserId),
      escalate_after_minutes: Number(escalateAfterMinutes),
    }),
  };
  return ask(token, 'POST', chatV1.messages(room), sendMessageResponseSchema, { body });
}

export const editMessage = (token: Token, room: Id, message: Id, { body }: { body: string }) =>
  ask(token, 'PUT', chatV1.message(room, message), chatMessageSchema, { body: { body } });

export const deleteMessage = (token: Token, room: Id, message: Id) =>
  sendWithoutResult(token, 'DELETE', chatV1.message(room, message));

/** Loads a single message. Null when it no longer exists. */
export async function readOneMessage(token: Token, room: Id, message: Id): Promise<ChatMessagePayload | null> {
  // IDs can be strings or numbers, so both sides are compared as numbers: '9' finds the message
  // with the ID 9. An ID that isn't numeric can't exist on the server and gives null without a
  // request.
  const id = Number(message);
  if (!Number.isFinite(id)) return null;
  // Validation lets malformed entries through, so each one is checked with `isPayload` before its
  // ID is read.
  const isWanted = (payload: unknown): payload is ChatMessagePayload => isPayload(payload) && Number(payload.id) === id;
  try {
    const alone = (await getMessage(token, room, message))?.message;
    // The server can answer with a different message. If 9 was requested and 8 came back, the
    // search below has to run.
    if (isWanted(alone)) return alone;
  } catch (failure) {
    // Only this error code proves that the message is gone. The status 404 alone doesn't, because
    // a server that is too old for a request also answers with it. After other failures, such as a
    // 500, the second request decides.
    if (toServerRefusal(failure).code === 'message_not_found') return null;
  }
  // Some servers can't return a single message, so the messages around it are loaded.
  const around = { aroundId: id, limit: 2, includeThreadReplies: true, markRead: false };
  // Unlike a failure of the first request, a rejection here reaches the caller.
  const page = await listMessages(token, room, around);
  // Without a response, it is unknown whether the message exists. Null would mean that it was deleted.
  if (!page) throw new Error('no answer');
  // The list can consist of neighbours only. If 9 was requested and only 8 is in the list, the
  // result is null.
  return page.messages.find(isWanted) ?? null;
}

export const listFiles = (token: Token, room: Id, { page, perPage }: Paging = {}) =>
  ask(token, 'GET', chatV1.files(room) + buildQuery({ page, per_page: perPage }), roomFilesSchema);

/**
 * Without a language, `lang` is undefined and the request names no target language.
 */
export const translateMessage = (token: Token, room: Id, message: Id, language?: string | null) =>
  ask(token, 'POST', chatV1.translateMessage(room, message), translateResponseSchema, {
    body: { lang: language || undefined },
  });

/**
 * Undefined when there was no response, so callers must not take it for an empty list.
 */
export const listImportantMessages = async (token: Token, room: Id) =>
  (await ask(token, 'GET', chatV1.importantMessages(room), importantMessagesSchema))?.messages;

export const acknowledgeMessage = (token: Token, room: Id, message: Id) =>
  ask(token, 'POST', chatV1.acknowledge(room, message), acknowledgeResponseSchema);

export const getAcknowledgementReport = (token: Token, room: Id, message: Id) =>
  ask(token, 'GET', chatV1.acknowledgements(room, message), ackReportSchema);

interface MessageSearch extends Paging {
  q: string;
  roomId?: Id | null;
  senderId?: Id | null;
}

export function searchMessages(
  token: Token,
  { q, roomId, senderId, page, perPage }: MessageSearch,
  cancel?: Cancellation,
) {
  // The room and the sender narrow the search only if they are set. For example, `{ q: 'a', page:
  // 2 }` gives `?q=a&mode=semantic&page=2&include_unjoined=true`.
  const query = buildQuery({
    q,
    mode: 'semantic',
    room_id: roomId,
    sender_id: senderId,
    page,
    per_page: perPage,
    include_unjoined: true,
  });
  return ask(token, 'GET', chatV1.search + query, chatSearchSchema, { cancel });
}

export const decideCard = (token: Token, card: Id, verdict: string) =>
  ask(token, 'POST', chatV1.cardDecide(card), cardDecideResponseSchema, { body: { verdict } });

export const addReaction = (token: Token, room: Id, message: Id, { emoji }: { emoji: string }) =>
  sendWithoutResult(token, 'POST', chatV1.reactions(room, message), { emoji });

/** `reaction` is the ID or the emoji of the reaction. */
export const removeReaction = (token: Token, room: Id, message: Id, reaction: Id) =>
  sendWithoutResult(token, 'DELETE', chatV1.reaction(room, message, reaction));

interface NewMedia {
  mediaType: string;
  mimeType: string;
  originalFilename: string;
  fileSizeBytes: number;
  widthPx?: number | null;
  heightPx?: number | null;
}

/**
 * Registers an upload. The file's bytes then go to the `upload_url` of the response, and `completeMedia` ends the
 * upload.
 */
export function createMedia(token: Token, room: Id, media: NewMedia) {
  // Dimensions that are null become undefined, so media without a width and height is registered
  // without them.
  const body = {
    media_type: media.mediaType,
    mime_type: media.mimeType,
    original_filename: media.originalFilename,
    file_size_bytes: media.fileSizeBytes,
    width_px: media.widthPx ?? undefined,
    height_px: media.heightPx ?? undefined,
  };
  return ask(token, 'POST', chatV1.media(room), mediaCreateSchema, { body });
}

export const completeMedia = async (token: Token, room: Id, media: Id) =>
  (await ask(token, 'PATCH', chatV1.mediaComplete(room, media), mediaCompleteSchema))?.media;

export const deleteMedia = (token: Token, room: Id, media: Id) =>
  sendWithoutResult(token, 'DELETE', chatV1.mediaItem(room, media));
