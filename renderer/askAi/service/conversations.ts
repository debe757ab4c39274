/*
 * Covers the life of a conversation with the assistant: its settings, sending and stopping a
 * message, reading the history, and creating, changing or deleting conversations. Ids and options
 * are translated to the server's field names, and absent ones are left out. Some responses are
 * checked against a schema, where a mismatch is only logged. The others come straight from `send`,
 * so callers have to check the fields they read.
 */
import { cutText } from '../../../common/cutText';
import {
  askAiMessagesSchema,
  askAiSendSchema,
  askAiSettingsSchema,
  cableTokenSchema,
} from '../../server/apiSchemas/askAi';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { filledTextOrNull, isPayload } from '../../server/chatAdapters/valueRules';
import { buildQuery, send, sendWithoutResult, type Token } from '../../server/chatService/serviceAnswers';
import { aiAskV1 } from '../../server/endpoints/aiAskV1';
import type { AskAiChatVerb } from '../records/askAiRecords';
import { askAiResponseCheck, askChecked } from './askAiResponseCheck';

const MOST_QUERY_CHARS = 100;
/**
 * Trimming comes before cutting, so that spaces at the start don't use up the 100 characters. A
 * missing or empty query passes through unchanged.
 */
const queryOf = (query?: string) => query && cutText(query.trim(), MOST_QUERY_CHARS);

/**
 * `parseAskAiSettings` applies the same schema and log label to settings that arrive by the other
 * route. A change to the schema affects both.
 */
export const getAskAiSettings = (token: Token) =>
  askChecked('getAskAiSettings', askAiSettingsSchema, token, 'GET', aiAskV1.settings);

/** Checks the assistant's settings in the bootstrap response. */
export const parseAskAiSettings = (settings: unknown) =>
  askAiResponseCheck('getAskAiSettings', askAiSettingsSchema, settings);

export const mintCableToken = (token: Token) =>
  askChecked('mintCableToken', cableTokenSchema, token, 'POST', aiAskV1.cableToken);

/** The part of a chat that a question refers to, and what the assistant should do there. */
export interface AskAiChatPlace {
  roomId: number;
  threadRootId?: number | null;
  messageId?: number | null;
  verb?: AskAiChatVerb['verb'];
  /**
   * Has an effect only together with the verb `catch_up`.
   */
  sinceMessageId?: number | null;
}

interface AskAiQuestion {
  message: string;
  conversationId?: string | null;
  attachmentSignedIds?: readonly string[];
  chatPlace?: AskAiChatPlace | null;
}

/**
 * Only the room is required. For example, room 7 with `threadRootId: null`, verb `catch_up` and
 * `sinceMessageId: 40` gives `{ room_id: 7, verb: 'catch_up', since_message_id: 40 }`. With
 * another verb, the 40 is dropped.
 */
const chatContext = ({ roomId, threadRootId, messageId, verb, sinceMessageId }: AskAiChatPlace) => ({
  room_id: roomId,
  ...(threadRootId && { thread_root_id: threadRootId }),
  ...(messageId && { message_id: messageId }),
  ...(verb && { verb }),
  ...(verb === 'catch_up' && sinceMessageId && { since_message_id: sinceMessageId }),
});

/** Sends a question. The answer arrives through the conversation's WebSocket channel. */
export function sendAskAiMessage(token: Token, question: AskAiQuestion) {
  const { message, conversationId, attachmentSignedIds, chatPlace } = question;
  // Without a conversation id, the key is missing from the body rather than null. An empty list of
  // attachments is left out too, because its length of 0 adds nothing when spread.
  const body = {
    message,
    surface: 'desktop_app',
    defer_follow_ups: true,
    ...(conversationId && { conversation_id: conversationId }),
    ...(attachmentSignedIds?.length && { attachment_signed_ids: attachmentSignedIds }),
    ...(chatPlace && { chat_context: chatContext(chatPlace) }),
  };
  return askChecked('sendAskAiMessage', askAiSendSchema, token, 'POST', aiAskV1.messages, { body });
}

export const cancelAskAiStream = (token: Token, conversationId: string) =>
  sendWithoutResult(token, 'POST', aiAskV1.cancel, { conversation_id: conversationId });

interface HistoryQuery {
  page?: number;
  perPage?: number;
  query?: string;
}

/** Page 1 contains the newest messages. Within a page, the oldest one comes first. */
export const getAskAiHistory = (
  token: Token,
  conversationId: string,
  { page = 1, perPage, query }: HistoryQuery = {},
) =>
  askChecked(
    'getAskAiHistory',
    askAiMessagesSchema,
    token,
    'GET',
    aiAskV1.conversationMessages(conversationId) + buildQuery({ page, per_page: perPage, q: queryOf(query) }),
  );

/**
 * The field names given to `send` exist only at compile time, and no schema is applied here. The
 * type says which fields may be read, not that they hold valid values.
 */
export const listAskAiConversations = (token: Token, query?: string) =>
  send<'conversations' | 'can_update_conversations'>(
    token,
    'GET',
    aiAskV1.conversations + buildQuery({ q: queryOf(query) }),
  );

export const createAskAiConversation = (token: Token) => send<'conversation'>(token, 'POST', aiAskV1.conversations);

export const resumeAskAiConversation = (token: Token, conversationId: string) =>
  send<'conversation'>(token, 'POST', aiAskV1.resumeConversation(conversationId));

/**
 * `change` is the whole body, so a new title can be sent without mentioning whether the
 * conversation is pinned, and the other way round.
 */
export const updateAskAiConversation = (
  token: Token,
  conversationId: string,
  change: { title: string } | { pinned: boolean },
) => send<'conversation'>(token, 'PATCH', aiAskV1.conversation(encodeURIComponent(conversationId)), { body: change });

export const deleteAskAiConversation = (token: Token, conversationId: string) =>
  sendWithoutResult(token, 'DELETE', aiAskV1.conversation(conversationId));

/** "gone" means that the server has deleted the answer from which the conversation would continue. */
type ConversationStart = { kind: 'ok'; conversationId: string } | { kind: 'gone' } | { kind: 'error' };

/** Starts a conversation that continues from an answer that the assistant gave in the chat search. */
export async function createConversationFromChatSearch(token: Token, carryToken: string): Promise<ConversationStart> {
  // A failed request becomes a `kind`, so callers can tell the outcomes apart without a `catch`.
  try {
    const body = { carry_token: carryToken };
    const response = await send<'conversation'>(token, 'POST', aiAskV1.conversationFromChatSearch, { body });
    // The id is false when there is no conversation object and null when its id is unusable. Both
    // end as `error`, so `ok` always comes with an id that isn't empty.
    const conversationId = isPayload(response?.conversation) && filledTextOrNull(response.conversation.id);
    return conversationId ? { kind: 'ok', conversationId } : { kind: 'error' };
  } catch (failure) {
    // Only the refusal code `not_found` means `gone`. Any other refusal or a failed connection
    // stays `error`, because it says nothing about whether the answer still exists.
    return { kind: toServerRefusal(failure).code === 'not_found' ? 'gone' : 'error' };
  }
}
