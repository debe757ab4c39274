import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { selectAskAiDockAvailable } from '../../navigation/askAiDockSelectors';
import { openAskAiDockFocused } from '../dock/openAskAiDockFocused';
import type { AskAiChatVerb } from '../records/askAiRecords';
import { askAiActions } from '../state/askAiSlice';
import { sendAskAiQuestionAsync } from './sendAskAiQuestionAsync';

export interface AskAiChatVerbAsk {
  verb: AskAiChatVerb['verb'];
  roomId: number;
  threadRootId: number | null;
  messageId?: number | null;
  /** ID of the first unread message. */
  sinceMessageId?: number | null;
  /** The question to send. Default: a standard question for this task. */
  question?: string | null;
}

/**
 * True when both ask the assistant for the same task in the same chat, thread or message. `sinceMessageId` is ignored.
 */
const sameChatVerb = (one: AskAiChatVerb | undefined | null, other: AskAiChatVerb): boolean =>
  one?.verb === other.verb &&
  one.roomId === other.roomId &&
  one.threadRootId === other.threadRootId &&
  (one.messageId ?? null) === (other.messageId ?? null);

function usualQuestion({ verb, threadRootId, messageId }: AskAiChatVerb): string {
  if (verb === 'catch_up') return 'ask_ai_verb_catch_up_room';
  const place = threadRootId === null ? 'room' : 'thread';
  if (verb === 'draft_reply') return `ask_ai_verb_draft_reply_${place}`;
  return `ask_ai_verb_summarize_${messageId === undefined ? place : 'around_message'}`;
}

/**
 * Asks the assistant about a chat, in the panel next to it. If another answer is being written or a conversation is
 * loading, the question is only prepared, so that the user can send it later.
 */
export const askAiChatVerb =
  ({ verb, roomId, threadRootId, messageId, sinceMessageId, question }: AskAiChatVerbAsk): AppThunk =>
  (dispatch, getState) => {
    if (!selectAskAiDockAvailable(getState())) return;
    const chatVerb: AskAiChatVerb = {
      verb,
      roomId,
      threadRootId,
      ...(threadRootId === null && messageId && { messageId }),
      ...(verb === 'catch_up' && sinceMessageId && { sinceMessageId }),
    };
    const asked = question?.trim() || translator.__(usualQuestion(chatVerb));
    dispatch(openAskAiDockFocused());

    const { status, transcriptStatus, messages, heldChatVerb } = getState().askAi;
    const isStreaming = status === 'streaming';
    if (!isStreaming && transcriptStatus !== 'loading') {
      dispatch(askAiActions.askAiLatestRequested());
      void dispatch(sendAskAiQuestionAsync(asked, { chatVerb }));
      return;
    }
    const lastQuestion = messages.findLast(({ role }) => role === 'user');
    // A question in the user's own words must not get lost, even if it is about the same chat.
    const isAsked = lastQuestion?.content === asked && sameChatVerb(lastQuestion.chatVerb, chatVerb);
    const isHeld = heldChatVerb?.question === asked && sameChatVerb(heldChatVerb.chatVerb, chatVerb);
    if ((isStreaming && isAsked) || isHeld) return;
    dispatch(askAiActions.askAiChatVerbHeld({ question: asked, chatVerb }));
    showToast(isStreaming ? 'ask_ai_verb_busy' : 'ask_ai_verb_busy_opening', 'info');
  };
