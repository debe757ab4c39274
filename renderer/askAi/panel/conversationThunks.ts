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

/** Brings the person into a new conversation at once. Answers whether the server has it, too. */
export const startNewAskAiChatAsync = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const { status, unasked, conversationId } = getState().askAi;
  if (!selectSessionId(getState())) return false;
  if (status === 'streaming') {
    showToast('ask_ai_resume_wait', 'info');
    return false;
  }
  const stillSignedIn = whileSignedIn(getState);
  const isThere = unasked !== null && unasked === conversationId;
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
    // A question that was asked there says itself that it wasn't sent.
    if (getState().askAi.status === 'idle') showToast('ask_ai_new_chat_failed', 'error');
    return false;
  }
};

/** Removes the conversation that was shown when the person agreed to it. */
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

/** After a failure: takes over what the server has finished, or asks once more. */
export const retryAskAiTurnAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  dispatch(askAiActions.askAiLatestRequested());
  const { status, messages, conversationId } = getState().askAi;
  const from = messages.findLastIndex(({ role }) => role === 'user');
  const question = messages[from];
  if (status !== 'error' || !question) return;
  const turn = lastAskAiTurn();
  // Also when we were told that it couldn't be sent: the question may have arrived all the same.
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
  // The person may look at another chat by now.
  const chatPlace = wasAskedHere ? turn?.chatPlace : undefined;
  await dispatch(sendAskAiQuestionAsync(content, { attachments: attachments ?? [], chatVerb, chatPlace }));
};
