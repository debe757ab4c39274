import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { eachOf, filledTextOrNull, isPayload, unwrap } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import type { Token } from '../../server/chatService/serviceAnswers';
import { isUnknownPath } from '../../server/isMissingOrForbidden';
import { serverIdRange } from './mergeHistoryPage';

const PAGE_SIZE = 50;

/** Says which page of messages to load. At most one ID may be set. Without an ID, the newest page is loaded. */
export interface PageRequest {
  beforeId?: number;
  afterId?: number;
  aroundId?: number;
}

export interface HistoryPage {
  /** Oldest first. */
  messages: Message[];
  /**
   * True when this is the newest page. Older servers return the newest page even if the messages after `afterId` were
   * requested.
   */
  isNewest: boolean;
  /** Undefined when the server doesn't say whether there are newer messages. */
  hasNewer: boolean | undefined;
  /**
   * The page contains all messages of the room with IDs from `from` to `to`. `from` is 0 if the page begins with the
   * first message of the room.
   */
  from: number;
  to: number;
  /** True when the page contains newer messages than this client knew before the request. */
  hasNews: boolean;
}

/**
 * False for older servers, which have no endpoint for message lists. Messages are then loaded together with their room.
 */
let hasMessageList = true;
atSessionEnd(() => {
  hasMessageList = true;
});

/**
 * Loads messages from the server's endpoint for message lists. Null when an older server doesn't have this endpoint, or
 * when the response isn't a message list, for example HTML from a proxy.
 */
async function loadMessageList(token: Token, roomId: number, options: object) {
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

/**
 * Loads messages together with their room, for older servers. When newer messages are requested, these servers return
 * the newest page instead.
 */
async function loadRoomWithMessages(
  token: Token,
  roomId: number,
  options: object,
): Promise<{ messages: unknown; hasMore?: boolean }> {
  const response = await chatService.showRoom(token, roomId, options);
  if (!response) throw new Error('history: no response');
  const room = isPayload(response) ? response.room : null;
  const messages = isPayload(response) ? (response.messages ?? (isPayload(room) ? room.messages : null)) : response;
  return { messages };
}

/**
 * Loads one page of messages, without marking the room as read. `newestKnown` is the ID of the newest message that this
 * client knows, even if this message was deleted since.
 */
export async function loadHistoryPage(
  token: Token,
  chat: Chat,
  request: PageRequest,
  newestKnown: number,
): Promise<HistoryPage> {
  const { id: chatId, isGroupChat, teamId } = chat;
  const options = { ...request, limit: PAGE_SIZE, threads: isChannelChat(chat), markRead: false };
  const list = await loadMessageList(token, teamId as number, options);
  const { messages: raw, hasMore: told } = list ?? (await loadRoomWithMessages(token, teamId as number, options));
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
  // `hasMore` is only used for older messages, because some servers omit it for newer ones.
  const hasOlder = messages.length > 0 && (aroundId !== undefined || (told ?? isFull));
  const from = hasOlder ? lowest : 0;
  if (beforeId) return { ...page, isNewest: false, hasNewer: undefined, from, to: beforeId - 1 };
  if (aroundId) return { ...page, isNewest: false, hasNewer: undefined, from, to: highest };
  return { ...page, isNewest: true, hasNewer: false, from, to: Math.max(highest, newestKnown) };
}
