/*
 * Sends the user's verdict on an answer to the server: a rating, a request for support or a
 * corrected answer. Each thunk stops without a session token, and creates its signed-in check
 * before the request, so that a late response does not change the store or show a message for a
 * session that has ended. Failures are caught and logged here, and callers learn of them through a
 * boolean or a toast.
 */
import { selectSessionId } from '../../../auth/authSelectors';
import { log } from '../../../foundation/log/log';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';
import { describeFailure } from '../../../server/chatAdapters/failures';
import type { AskAiFeedbackDetails } from '../../records/askAiRecords';
import { escalateAskAiAnswer, sendAnswerFeedback, submitCorrectAnswer } from '../../service/answers';
import { askAiActions } from '../../state/askAiSlice';

/** Sends a rating. Resolves to true when the server has accepted it. */
export const rateAskAiAnswerAsync =
  (turnId: string, rating: 'up' | 'down', details?: AskAiFeedbackDetails): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token) return false;
    const stillSignedIn = whileSignedIn(getState);
    // Read before the request, so the rating is sent with the conversation that was open at the
    // click.
    const { conversationId } = getState().askAi;
    try {
      await sendAnswerFeedback(token, { turnId, rating, conversationId, details });
    } catch (failure) {
      log.warn('[askAi/panel]', 'rating failed', describeFailure(failure));
      // No toast is shown for a failed rating. The caller has to react to false.
      return false;
    }
    // Also resolves to false if the session ended during the request, although the server has
    // taken the rating.
    if (!stillSignedIn()) return false;
    // Leaves out the key `details` when there are none, instead of setting it to undefined.
    dispatch(askAiActions.askAiMessageRated({ turnId, rating, ...(details && { details }) }));
    return true;
  };

/** Answers that are being sent to the support team. A second click must not send one again. */
const escalating = new Set<string>();

/** Sends the conversation to the company's support team. */
export const escalateAskAiAnswerAsync =
  (turnId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    // Covers only requests under way. Once a request has ended, the same answer can be sent again,
    // for example after a failure.
    if (!token || escalating.has(turnId)) return;
    const stillSignedIn = whileSignedIn(getState);
    // Has to happen before the first await. Otherwise a second click could pass the check above.
    escalating.add(turnId);
    try {
      await escalateAskAiAnswer(token, { turnId, conversationId: getState().askAi.conversationId });
      if (!stillSignedIn()) return;
      dispatch(askAiActions.askAiMessageEscalated({ turnId }));
      showToast('ask_ai_escalated', 'success');
    } catch (failure) {
      if (!stillSignedIn()) return;
      log.error('[askAi/panel]', 'escalation failed', describeFailure(failure));
      showToast('ask_ai_escalation_failed', 'error');
    } finally {
      // Runs on the early returns too, so an answer can't remain locked after a sign-out.
      escalating.delete(turnId);
    }
  };

/**
 * The question and answer are carried as text, since `turnId` and `conversationId` may both be
 * absent.
 */
export interface CorrectedAnswer {
  question: string;
  answer: string;
  turnId?: string;
  conversationId: string | null;
}

/** Sends a correction. Resolves to true when the server has accepted it. */
export const submitAskAiCorrectionAsync =
  (corrected: CorrectedAnswer, correctAnswer: string): AppThunk<Promise<boolean>> =>
  async (_dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token) return false;
    const stillSignedIn = whileSignedIn(getState);
    const { question, answer: originalAnswer, turnId, conversationId } = corrected;
    try {
      await submitCorrectAnswer(token, { question, originalAnswer, correctAnswer, turnId, conversationId });
      // The end of the session only suppresses the toast. The result is still true, because the
      // server has accepted the correction.
      if (stillSignedIn()) showToast('ask_ai_correction_sent', 'success');
      return true;
    } catch (failure) {
      if (!stillSignedIn()) return false;
      log.error('[askAi/panel]', 'correction failed', describeFailure(failure));
      showToast('ask_ai_correction_failed', 'error');
      return false;
    }
  };
