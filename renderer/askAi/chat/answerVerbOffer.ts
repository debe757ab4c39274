/*
 * Decides which buttons an answer about a chat gets, either from the details stored with an older
 * answer or from the chat's current state. Summaries can only be posted, and drafts can only be
 * used as a reply.
 */
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { RootState } from '../../foundation/store/store';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import type { AskAiChatVerb } from '../records/askAiRecords';

interface AnswerVerbOffer {
  inThread: boolean;
  canPost: boolean;
  canUseAsReply: boolean;
}

const nothing: AnswerVerbOffer = { inThread: false, canPost: false, canUseAsReply: false };

/** Returns whether an answer about a chat can be posted in this chat, or used as a reply. */
export function answerVerbOffer(state: RootState, chatVerb: AskAiChatVerb): AnswerVerbOffer {
  const { verb, roomId, threadRootId, posted, history } = chatVerb;
  const isForAll = verb === 'summarize' || verb === 'catch_up';
  const isReply = verb === 'draft_reply';
  if (history) {
    // An answer already posted keeps its button, which then shows that state, even if it is no
    // longer postable.
    const canPost = isForAll && (history.postable || posted === true);
    return { inThread: history.inThread, canPost, canUseAsReply: isReply && history.mayReply };
  }
  const chat = findChatByRoomId(state, roomId);
  if (!chat || chat.archived) return nothing;
  const inThread = threadRootId !== null && isChannelChat(chat);
  // Threads need an explicit permission, while a chat is blocked only by an explicit false. An
  // undefined value thus forbids the first and allows the second.
  const mayWrite = inThread ? chat.canReplyInThread === true : chat.canSendIM !== false;
  if (!mayWrite) return nothing;
  return { inThread, canPost: isForAll && state.askAi.summariesEnabled, canUseAsReply: isReply };
}
