import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { pauseInSession } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { answered } from '../../server/answered';
import { describeFailure } from '../../server/chatAdapters/failures';
import type { AskAiMessageRecord } from '../records/askAiRecords';
import { toAskAiMessages } from '../records/toAskAiMessages';
import { getAskAiHistory } from '../service/conversations';
import { selectAskAiDraft } from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';
import type { AskAiLoadStatus } from '../state/askAiState';
import { whileTranscriptStands } from './whileTranscriptStands';

export const HISTORY_PAGE_SIZE = 100;

/** How long a question may wait for its answer, and how often it is looked for. */
const ANSWER_WITHIN_MS = 180_000;
const LOOK_AGAIN_MS = 4000;

/** Whether the last question is so new that its answer is still being written. */
function isAnswerAwaited(messages: readonly AskAiMessageRecord[]): boolean {
  const last = messages.at(-1);
  return last?.role === 'user' && Date.now() - new Date(last.timestamp ?? Number.NaN).getTime() < ANSWER_WITHIN_MS;
}

/** Nobody here follows an answer that was asked for before the page began, or before the person left and came back. */
const lookForAnswer =
  (conversationId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const isWanted = whileTranscriptStands(getState);
    await pauseInSession(LOOK_AGAIN_MS);
    if (isWanted()) await dispatch(loadAskAiHistoryAsync(conversationId));
  };

/** Somebody has begun a question in another conversation: that isn't taken away from under it. */
function isWritingElsewhere(state: RootState, conversationId: string): boolean {
  const { conversationId: shown } = state.askAi;
  return shown !== null && shown !== conversationId && selectAskAiDraft(state) !== '';
}

/**
 * Shows a conversation, unless the person has gone on meanwhile. The id changes together with the messages, so that no
 * question is asked in another conversation than the one that is read. Answers whether it is shown now.
 */
export const loadAskAiHistoryAsync =
  (conversationId: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const isUntouched = whileTranscriptStands(getState);
    const isWanted = () => isUntouched() && !isWritingElsewhere(getState(), conversationId);
    const isKnown = getState().askAi.transcriptStatus === 'loaded';
    const tell = (status: AskAiLoadStatus) => {
      // What was read before stays, whatever becomes of this reading.
      if (!isKnown) dispatch(askAiActions.askAiTranscriptStatusChanged({ conversationId, status }));
    };
    tell('loading');
    try {
      const reading = getAskAiHistory(selectSessionId(getState()), conversationId, { perPage: HISTORY_PAGE_SIZE });
      const messages = toAskAiMessages(answered(await reading).messages);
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
