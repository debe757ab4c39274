import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomTests';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { eachOf, filledTextOrNull, isPayload, unwrap } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import type { Token } from '../../server/chatService/serviceAnswers';
import { isUnknownPath } from '../../server/isNotGiven';
import { serverIdRange } from './mergeHistoryPage';

const PAGE_SIZE = 50;

/** Which messages: at most one of the ids; without one the newest. */
export interface PageRequest {
  beforeId?: number;
  afterId?: number;
  aroundId?: number;
}

export interface HistoryPage {
  /** Oldest first. */
  messages: Message[];
  /** Also when another one was asked for, of a server that has no other. */
  isNewest: boolean;
  /** Whether the server has newer ones; nothing when it doesn't tell. */
  hasNewer: boolean | undefined;
  /** The ids between which the page holds all messages that there are; from 0 when it has the first of the room. */
  from: number;
  to: number;
  /** The page has messages that nobody here had heard of when it was asked for. */
  hasNews: boolean;
}

/** False once the company's server has turned out to keep no list of a room's messages beside the room. */
let hasMessageList = true;
atSessionEnd(() => {
  hasMessageList = true;
});

/** Null when the server has no such list, or refuses it without a word, as whatever stands before it may do. */
async function readMessageList(token: Token, roomId: number, options: object) {
  if (!hasMessageList) return null;
  try {
    return (await chatService.listMessages(token, roomId, { ...options, includeThreadReplies: true })) ?? null;
  } catch (failure) {
    if (!isUnknownPath(failure)) throw failure;
    hasMessageList = false;
    log.info('[ChatPanel/history] messages index unavailable — falling back to showRoom');
    return null;
  }
}

/** The older way, which knows of no newer messages: they come with the newest page. */
async function readRoom(
  token: Token,
  roomId: number,
  options: object,
): Promise<{ messages: unknown; hasMore?: boolean }> {
  const answer = await chatService.showRoom(token, roomId, options);
  if (!answer) throw new Error('history: no response');
  const room = isPayload(answer) ? answer.room : null;
  const messages = isPayload(answer) ? (answer.messages ?? (isPayload(room) ? room.messages : null)) : answer;
  return { messages };
}

/**
 * Reads one page. `newestKnown` is the newest message that is known of the room: one that isn't among the newest any more
 * is gone. Reading is no looking: a room is marked read by what the person has before their eyes (`readMarking`).
 */
export async function readHistoryPage(
  token: Token,
  chat: Chat,
  request: PageRequest,
  newestKnown: number,
): Promise<HistoryPage> {
  const { id: chatId, isGroupChat, teamId } = chat;
  const options = { ...request, limit: PAGE_SIZE, threads: isChannelChat(chat), markRead: false };
  const list = await readMessageList(token, teamId as number, options);
  const { messages: raw, hasMore: told } = list ?? (await readRoom(token, teamId as number, options));
  if (KV.logEveryThing) log.logData('chatPanel actions getHistoryDataAsyncTarnis response : ', raw);
  const messages = eachOf(raw, (each) => {
    const message = toMessage(each, { teamId, isGroupChat, chatId });
    const clientUuid = filledTextOrNull(unwrap(each, 'message')?.client_uuid);
    return message?.id ? { ...message, ...(clientUuid && { clientUuid }) } : null;
  });
  const isFull = Array.isArray(raw) && raw.length >= PAGE_SIZE;
  const { beforeId, afterId, aroundId } = request;
  const { lowest, highest } = serverIdRange(messages);
  const page = { messages, hasNews: highest > newestKnown };
  if (afterId && list) {
    const to = Math.max(highest, isFull ? afterId : newestKnown);
    return { ...page, isNewest: false, hasNewer: isFull, from: afterId + 1, to };
  }
  // Of older messages alone does every server tell whether there are more.
  const hasOlder = messages.length > 0 && (aroundId !== undefined || (told ?? isFull));
  const from = hasOlder ? lowest : 0;
  if (beforeId) return { ...page, isNewest: false, hasNewer: undefined, from, to: beforeId - 1 };
  if (aroundId) return { ...page, isNewest: false, hasNewer: undefined, from, to: highest };
  return { ...page, isNewest: true, hasNewer: false, from, to: Math.max(highest, newestKnown) };
}
