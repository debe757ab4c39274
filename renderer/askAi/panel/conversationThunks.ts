import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { describeFailure } from '../../server/chatAdapters/failures';
import { loadAskAiThreadsAsync } from '../loaders/threadLoaders';
import { deleteAskAiConversation } from '../service/conversations';
import { askAiActions } from '../state/askAiSlice';
import { askAiScopeKey } from '../turn/askAiScopeKey';
import { lastAskAiTurn } from '../turn/askAiTurn';
import { makeNewChatAsync } from '../turn/makeNewChatAsync';
import { readFinishedAnswerAsync } from '../turn/readFinishedAnswerAsync';
import { sendAskAiQuestionAsync } from '../turn/sendAskAiQuestionAsync';
import { whileConversationStays } from './whileConversationStays';

/**
 * Opens an empty new conversation at once, and creates it on the server. Resolves to true when the server has created
 * it.
 */
export const startNewAskAiChatAsync = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const { status, unasked, conversationId, messages } = getState().askAi;
  if (!selectSessionId(getState())) return false;
  if (status === 'streaming') {
    showToast('ask_ai_resume_wait', 'info');
    return false;
  }
  const stillSignedIn = whileSignedIn(getState);
  // The open chat may contain a question that could not be sent. It is then not empty, so another one is opened.
  const isThere = unasked !== null && unasked === conversationId && messages.length === 0;
  if (!isThere) dispatch(askAiActions.askAiNewChatStarted());
  dispatch(askAiActions.askAiComposerFocusRequested());
  if (isThere) return true;
  try {
    await dispatch(makeNewChatAsync());
    void dispatch(loadAskAiThreadsAsync());
    return stillSignedIn();
  } catch (failure) {
    if (!stillSignedIn()) return false;
    log.error('[askAi/panel]', 'new chat failed', describeFailure(failure));
    // If creating the chat fails after the user has asked a question in it, the error is shown below the question, so
    // no toast is needed.
    if (getState().askAi.status === 'idle') showToast('ask_ai_new_chat_failed', 'error');
    return false;
  }
};

/**
 * Removes all messages of the open conversation. Does nothing if another conversation is open or an answer is being
 * written.
 */
export const clearAskAiConversationAsync =
  (conversationId: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    const { askAi } = getState();
    if (!token || askAi.conversationId !== conversationId || askAi.status === 'streaming') return false;
    const stillSignedIn = whileSignedIn(getState);
    const isStillThere = whileConversationStays(getState);
    try {
      await deleteAskAiConversation(token, conversationId);
      if (!stillSignedIn()) return false;
      void dispatch(loadAskAiThreadsAsync());
      if (!isStillThere() || getState().askAi.status === 'streaming') return false;
      dispatch(askAiActions.askAiConversationCleared());
      return true;
    } catch (failure) {
      if (!stillSignedIn()) return false;
      log.error('[askAi/panel]', 'clear failed', describeFailure(failure));
      showToast('ask_ai_clear_failed', 'error');
      return false;
    }
  };

/**
 * Asks a question again after an error. If the server has finished the answer meanwhile, that answer is loaded instead.
 */
export const retryAskAiTurnAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  dispatch(askAiActions.askAiLatestRequested());
  const { status, messages, conversationId } = getState().askAi;
  const from = messages.findLastIndex(({ role }) => role === 'user');
  const question = messages[from];
  if (status !== 'error' || !question) return;
  const turn = lastAskAiTurn();
  // The question may have reached the server in spite of the error, so the app first checks whether the answer is
  // already finished.
  const wasAskedHere = turn?.conversationId === conversationId && turn?.scope === askAiScopeKey(getState());
  if (conversationId && wasAskedHere) {
    const isSameConversation = whileConversationStays(getState);
    const isWanted = () =>
      isSameConversation() && getState().askAi.status === 'error' && getState().askAi.messages === messages;
    try {
      const finished = await dispatch(readFinishedAnswerAsync(conversationId));
      if (!isWanted()) return;
      if (finished) {
        dispatch(askAiActions.askAiFailedTurnReplaced({ from, messages: finished.turns }));
        return;
      }
    } catch (failure) {
      log.warn('[askAi/thunks]', 'retry re-read failed; asking again', describeFailure(failure));
      if (!isWanted()) return;
    }
  }
  const { content, attachments, chatVerb = null } = question;
  dispatch(askAiActions.askAiFailedTurnReplaced({ from, messages: [] }));
  // When the user retries a question about a chat, the question still refers to that chat, even if another chat is open
  // now.
  const chatPlace = wasAskedHere ? turn?.chatPlace : undefined;
  await dispatch(sendAskAiQuestionAsync(content, { attachments: attachments ?? [], chatVerb, chatPlace }));
};
