import { positiveIdOrNull } from '../../foundation/messageText/channelMentions';
import { toCitations } from '../../server/chatAdapters/aiAffordances';
import { eachOf, isPayload, oneOf, type Payload } from '../../server/chatAdapters/valueRules';
import { ASK_AI_CHAT_VERBS, type AskAiChatVerb, type AskAiMessageRecord } from './askAiRecords';
import { omitNullish } from './omitNullish';
import { toAskAiTurnExtras } from './toAskAiTurnExtras';

/** Returns a valid ID, or null. The IDs of rooms and messages are always numbers, so a text such as "5" is invalid. */
const idOf = (value: unknown) => (typeof value === 'number' ? positiveIdOrNull(value) : null);

function toChatVerb(metadata: unknown): AskAiChatVerb | null {
  const { metadata: inner, chat_action: outer } = isPayload(metadata) ? metadata : ({} as Payload);
  const action = isPayload(outer) ? outer : isPayload(inner) ? inner.chat_action : null;
  if (!isPayload(action)) return null;
  const verb = oneOf(ASK_AI_CHAT_VERBS, action.verb);
  const roomId = idOf(action.room_id);
  if (!verb || !roomId) return null;
  const threadRootId = idOf(action.thread_root_id);
  return {
    verb,
    roomId,
    threadRootId,
    ...omitNullish({
      messageId: threadRootId === null ? idOf(action.message_id) : null,
      sinceMessageId: verb === 'catch_up' ? idOf(action.since_message_id) : null,
    }),
    ...(action.posted === true && { posted: true }),
    history: {
      inThread: action.in_thread === true,
      postable: action.postable === true,
      mayReply: action.may_reply === true,
    },
  };
}

function toMessage(message: Payload): AskAiMessageRecord {
  const { ai_affordances: affordances, metadata, timestamp, content } = message;
  const isAnswer = message.role === 'assistant';
  const citations =
    (isPayload(affordances) ? toCitations(affordances.citations) : undefined) ??
    toCitations(message.citations) ??
    toCitations(isPayload(metadata) ? metadata.citations : undefined);
  return {
    role: isAnswer ? 'assistant' : 'user',
    content: typeof content === 'string' ? content : '',
    ...omitNullish({
      timestamp: typeof timestamp === 'string' || typeof timestamp === 'number' ? timestamp : null,
      citations,
      chatVerb: isAnswer ? toChatVerb(metadata) : null,
    }),
    ...(isAnswer && toAskAiTurnExtras(metadata)),
  };
}

/** Converts a page of messages from the server to records, in the same order. */
export function toAskAiMessages(list: unknown): AskAiMessageRecord[] {
  const messages = eachOf(list, (each) => (isPayload(each) && each.role ? toMessage(each) : null));
  return messages.map((message, index) => {
    const answered = messages[index + 1]?.chatVerb;
    if (message.role !== 'user' || !answered) return message;
    // Copies the assistant's task, such as a summary, from the answer to its question. `posted` and `history` are left
    // out, because they only describe the answer.
    const { posted, history, ...chatVerb } = answered;
    return { ...message, chatVerb };
  });
}

/** True when both records are the same message, even if one of them was loaded again from the server. */
export function sameAskAiMessage(one: AskAiMessageRecord, other: AskAiMessageRecord): boolean {
  if (one.role !== other.role) return false;
  if (one.turnId && other.turnId) return one.turnId === other.turnId;
  const isSameTime = one.timestamp == null || other.timestamp == null || one.timestamp === other.timestamp;
  return one.content === other.content && isSameTime;
}

/**
 * True when a message from the server is the same as `question`. The server's copy can begin with the mention of an
 * agent, which the app adds when it sends the question.
 */
export function isCopyOfQuestion({ role, content }: AskAiMessageRecord, question: string): boolean {
  const [copy, asked] = [content.trim(), question.trim()];
  return role === 'user' && (copy === asked || (asked !== '' && copy.endsWith(` ${asked}`)));
}
