import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { pauseInSession } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { requireResponse } from '../../server/requireResponse';
import type { AskAiMessageRecord } from '../records/askAiRecords';
import { toAskAiMessages } from '../records/toAskAiMessages';
import { getAskAiHistory } from '../service/conversations';
import { selectAskAiDraft } from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';
import type { AskAiLoadStatus } from '../state/askAiState';
import { whileTranscriptUnchanged } from './whileTranscriptUnchanged';

export const HISTORY_PAGE_SIZE = 100;

/**
 * Milliseconds for which the page waits for an answer. Every `RECHECK_MS`, it checks whether the answer has arrived.
 */
const ANSWER_WITHIN_MS = 180_000;
const RECHECK_MS = 4000;

/** True when the last question is so recent that its answer may still be in progress. */
function isAnswerAwaited(messages: readonly AskAiMessageRecord[]): boolean {
  const last = messages.at(-1);
  return last?.role === 'user' && Date.now() - new Date(last.timestamp ?? Number.NaN).getTime() < ANSWER_WITHIN_MS;
}

/**
 * Checks for an answer that is not being streamed to this page, for example because the page was reloaded after the
 * question.
 */
const lookForAnswer =
  (conversationId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const isWanted = whileTranscriptUnchanged(getState);
    await pauseInSession(RECHECK_MS);
    if (isWanted()) await dispatch(loadAskAiHistoryAsync(conversationId));
  };

/** True when the user is writing a question in another conversation, which must therefore stay open. */
function isWritingElsewhere(state: RootState, conversationId: string): boolean {
  const { conversationId: shown } = state.askAi;
  return shown !== null && shown !== conversationId && selectAskAiDraft(state) !== '';
}

/**
 * Loads a conversation and shows it. Resolves to true when it is shown. It is not shown if the user has a draft in
 * another open conversation, or has asked a question or opened another conversation meanwhile.
 */
export const loadAskAiHistoryAsync =
  (conversationId: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const isUntouched = whileTranscriptUnchanged(getState);
    const isWanted = () => isUntouched() && !isWritingElsewhere(getState(), conversationId);
    const isKnown = getState().askAi.transcriptStatus === 'loaded';
    const tell = (status: AskAiLoadStatus) => {
      // If loading the messages again fails, the old ones stay visible.
      if (!isKnown) dispatch(askAiActions.askAiTranscriptStatusChanged({ conversationId, status }));
    };
    tell('loading');
    try {
      const reading = getAskAiHistory(selectSessionId(getState()), conversationId, { perPage: HISTORY_PAGE_SIZE });
      const messages = toAskAiMessages(requireResponse(await reading).messages);
      if (!isWanted()) return false;
      dispatch(askAiActions.askAiHistoryLoaded({ conversationId, messages }));
      if (isAnswerAwaited(messages)) void dispatch(lookForAnswer(conversationId));
      return true;
    } catch (failure) {
      if (!isWanted()) return false;
      log.warn('[askAi/panel]', 'history failed', describeFailure(failure));
      tell('error');
      return false;
    }
  };
