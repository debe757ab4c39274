import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { describeFailure } from '../../server/chatAdapters/failures';
import { filledTextOrNull } from '../../server/chatAdapters/valueRules';
import { requireResponse } from '../../server/requireResponse';
import { selectAskAiDockEffectiveContext } from '../dock/dockSelectors';
import { loadAskAiThreadsAsync } from '../loaders/threadLoaders';
import type { AskAiAttachment, AskAiChatVerb } from '../records/askAiRecords';
import { type AskAiChatPlace, sendAskAiMessage } from '../service/conversations';
import { selectAskAiAttachments } from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';
import { isInNewChat } from '../state/askAiState';
import {
  armAskAiWatchdog,
  endAskAiTurn,
  ensureAskAiCable,
  failAskAiAnswer,
  isForeignAskAiClient,
  isLostAskAiClient,
  openAskAiClient,
  stopKeepingAskAiOpen,
} from './askAiCable';
import { askAiScopeKey } from './askAiScopeKey';
import { type AskAiTurn, beginAskAiTurn, currentAskAiTurn, isLiveAskAiTurn, lastAskAiTurn } from './askAiTurn';
import { cancelAskAiStreamAsync } from './cancelAskAiStreamAsync';
import { makeNewChatAsync } from './makeNewChatAsync';

interface AskAiQuestionOptions {
  agentAlias?: string | null;
  attachments?: readonly AskAiAttachment[];
  /**
   * The task for the assistant in a chat, such as a summary. If undefined, the task that `heldChatVerb` contains for
   * this question is used.
   */
  chatVerb?: AskAiChatVerb | null;
  /** The part of a chat that the question refers to. Default: the part that is open next to the assistant's panel. */
  chatPlace?: AskAiChatPlace | null;
}

function addressTo(agentAlias: string | null | undefined, question: string): string {
  const alias = agentAlias?.trim();
  return alias && !question.trimStart().startsWith('@') ? `@${alias} ${question}` : question;
}

const verbPlace = ({ roomId, threadRootId, messageId, verb, sinceMessageId }: AskAiChatVerb): AskAiChatPlace => ({
  roomId,
  threadRootId,
  messageId: threadRootId === null ? (messageId ?? null) : null,
  verb,
  sinceMessageId: sinceMessageId ?? null,
});

/**
 * Returns the assistant's task for a question, or null. If the question is repeated, leaves out data about its earlier
 * answer, such as `posted`.
 */
const takeVerb =
  (question: string, given: AskAiChatVerb | null | undefined): AppThunk<AskAiChatVerb | null> =>
  (dispatch, getState) => {
    const { heldChatVerb } = getState().askAi;
    const isHeld = given === undefined && heldChatVerb?.question === question;
    if (isHeld) dispatch(askAiActions.askAiHeldChatVerbSent());
    const chosen = isHeld ? heldChatVerb.chatVerb : given;
    if (!chosen) return null;
    const { verb, roomId, threadRootId, messageId, sinceMessageId } = chosen;
    return {
      verb,
      roomId,
      threadRootId,
      ...(messageId !== undefined && { messageId }),
      ...(sinceMessageId !== undefined && { sinceMessageId }),
    };
  };

const showQuestion =
  (content: string, attachments: AskAiAttachment[], chatVerb: AskAiChatVerb | null): AppThunk =>
  (dispatch) => {
    dispatch(askAiActions.askAiMessageAdded({ content, attachments, ...(chatVerb && { chatVerb }) }));
    dispatch(askAiActions.askAiStreamStarted());
    if (!chatVerb) return;
    const { sinceMessageId: _since, ...ofAnswer } = chatVerb;
    dispatch(askAiActions.askAiTurnVerbSet(ofAnswer));
  };

/**
 * Removes the sent files from the composer. Does nothing if other files were sent, or if the user has changed
 * `composerFiles` since.
 */
const clearSentFiles =
  (sent: readonly AskAiAttachment[], composerFiles: readonly AskAiAttachment[]): AppThunk =>
  (dispatch, getState) => {
    if (sent.length === 0 || sent.length !== composerFiles.length) return;
    if (selectAskAiAttachments(getState()) !== composerFiles) return;
    const sentIds = sent.map(({ signed_id }) => signed_id);
    if (composerFiles.every(({ signed_id }) => sentIds.includes(signed_id))) {
      dispatch(askAiActions.askAiAttachmentsCleared());
    }
  };

/** Shows the server's message that it has dropped some attachments. */
const showDroppedFiles =
  (dropped: string): AppThunk =>
  (dispatch) => {
    log.warn('[askAi/thunks]', dropped);
    dispatch(askAiActions.askAiStatusChanged({ statusText: dropped }));
    // Also shown as a toast, because the next status soon replaces this one.
    showToast(dropped, 'info');
  };

/** Called when the server has accepted the question. */
const enterConversation =
  (turn: AskAiTurn, conversationId: string): AppThunk =>
  (dispatch, getState) => {
    if (conversationId !== turn.conversationId) dispatch(askAiActions.askAiConversationSet({ conversationId }));
    dispatch(askAiActions.askAiQuestionTaken());
    // Otherwise, a new conversation would be missing in the list if its first answer is cancelled or fails.
    if (!getState().askAi.threads.some(({ id }) => id === conversationId)) void dispatch(loadAskAiThreadsAsync());
    turn.conversationId = conversationId;
    turn.accepted = true;
  };

/** Sends a question and receives the answer. Does nothing while another answer is being written. */
export const sendAskAiQuestionAsync =
  (question: string, options: AskAiQuestionOptions = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token) {
      log.warn('[askAi/thunks]', 'no sessionId for Ask AI send');
      return;
    }
    if (getState().askAi.status === 'streaming') return;
    if (isForeignAskAiClient(getState()) || isLostAskAiClient() || currentAskAiTurn()) dispatch(endAskAiTurn());

    const { conversationId, transcriptStatus, error } = getState().askAi;
    // The server may have finished an answer whose connection was lost.
    const isAnswerMissing = error === 'ask_ai_connection_lost' && lastAskAiTurn()?.accepted === true;
    const chatVerb = dispatch(takeVerb(question, options.chatVerb));
    const { chatPlace = selectAskAiDockEffectiveContext(getState()) } = options;
    const turn = beginAskAiTurn({
      scope: askAiScopeKey(getState()),
      conversationId,
      chatPlace: chatVerb ? verbPlace(chatVerb) : chatPlace,
      lacksHistory: transcriptStatus === 'loading' || transcriptStatus === 'error' || isAnswerMissing,
    });
    const isLive = () => isLiveAskAiTurn(getState(), turn);
    const fail = () => {
      dispatch(failAskAiAnswer('ask_ai_send_failed'));
      dispatch(endAskAiTurn());
    };

    const attachments = [...(options.attachments ?? [])];
    const composerFiles = selectAskAiAttachments(getState());
    dispatch(showQuestion(question, attachments, chatVerb));
    dispatch(armAskAiWatchdog());
    stopKeepingAskAiOpen();
    openAskAiClient()?.resetSubscription();
    void dispatch(ensureAskAiCable());

    let response: Awaited<ReturnType<typeof sendAskAiMessage>>;
    try {
      if (isInNewChat(getState().askAi)) await dispatch(makeNewChatAsync());
      if (!isLive()) return;
      response = requireResponse(
        await sendAskAiMessage(token, {
          message: addressTo(options.agentAlias, question),
          conversationId: turn.conversationId,
          attachmentSignedIds: attachments.map(({ signed_id }) => signed_id),
          chatPlace: turn.chatPlace,
        }),
      );
    } catch (failure) {
      if (!isLive()) return;
      log.error('[askAi/thunks]', 'Ask AI send failed', describeFailure(failure));
      fail();
      return;
    }
    if (!isLive()) return;

    dispatch(clearSentFiles(attachments, composerFiles));
    const dropped = filledTextOrNull(response.attachments_dropped_message);
    if (dropped) dispatch(showDroppedFiles(dropped));
    const answeredIn = filledTextOrNull(response.conversation_id) ?? turn.conversationId;
    if (!answeredIn) {
      fail();
      return;
    }
    dispatch(enterConversation(turn, answeredIn));
    if (turn.cancelled) {
      await dispatch(cancelAskAiStreamAsync());
      return;
    }
    if (!openAskAiClient()) await dispatch(ensureAskAiCable());
    if (!isLive()) return;
    openAskAiClient()?.ensureSubscribed(answeredIn);
    dispatch(armAskAiWatchdog());
  };
