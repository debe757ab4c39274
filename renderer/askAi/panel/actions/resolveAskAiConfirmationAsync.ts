/*
 * Sends the user's yes or no to an action that the assistant wants to carry out, and writes the
 * outcome to the message. The request runs through `sendBesideAskAiTurn`, and its response may
 * bring a text and a next step. If the user has left the conversation by then, the response is
 * dropped. A confirmation that can no longer be used is marked as expired, while other failures
 * show a toast and leave it open for another try.
 */
import { selectSessionId } from '../../../auth/authSelectors';
import { log } from '../../../foundation/log/log';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';
import { describeFailure, toServerRefusal } from '../../../server/chatAdapters/failures';
import { filledTextOrNull, isPayload } from '../../../server/chatAdapters/valueRules';
import { requireResponse } from '../../../server/requireResponse';
import { toAskAiNextTurn } from '../../records/toAskAiTurnExtras';
import { confirmAskAiTool } from '../../service/answers';
import { askAiActions } from '../../state/askAiSlice';
import { sendBesideAskAiTurn } from '../../turn/askAiTurn';
import { whileConversationStays } from '../whileConversationStays';

/** Confirmations that are being sent. Prevents a second request after another click. */
const running = new Set<string>();

/** True when the confirmation has expired, or when somebody has already confirmed or cancelled the action. */
function isSpent(failure: unknown): boolean {
  // Checks each level before reading the next, because anything can be thrown. For example, `{
  // error: { details: { terminal: true } } }` is spent, and a plain network error is not.
  const error = isPayload(failure) ? failure.error : null;
  return isPayload(error) && isPayload(error.details) && error.details.terminal === true;
}

/** Tells the assistant whether it may carry out an action. */
export const resolveAskAiConfirmationAsync =
  (confirmationId: string, approved: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token || running.has(confirmationId)) return;
    // Created before the request, so that it compares with the conversation in which the user
    // clicked.
    const isStillThere = whileConversationStays(getState);
    running.add(confirmationId);
    try {
      const { conversationId } = getState().askAi;
      const decision = { confirmationId, approved, conversationId };
      const response = requireResponse(await sendBesideAskAiTurn(() => confirmAskAiTool(token, decision)));
      if (!isStillThere()) return;
      // A string in `text` wins, even an empty one. Otherwise the response's error text is used,
      // and undefined if that is missing too.
      const text = typeof response.text === 'string' ? response.text : (filledTextOrNull(response.error) ?? undefined);
      const resolved = approved ? 'approved' : 'declined';
      const next = toAskAiNextTurn(response);
      dispatch(askAiActions.askAiConfirmationResolved({ confirmationId, resolved, text, next }));
    } catch (failure) {
      if (!isStillThere()) return;
      log.error('[askAi/panel]', 'confirmation failed', describeFailure(failure));
      const { message } = toServerRefusal(failure);
      if (isSpent(failure)) {
        const text = message ?? undefined;
        // Uses the server's message as the text, if there is one. The buttons would only lead to
        // the same refusal again, so the confirmation is resolved and not left open.
        dispatch(askAiActions.askAiConfirmationResolved({ confirmationId, resolved: 'expired', text }));
      } else showToast(message ?? 'ask_ai_confirmation_failed', 'error');
    } finally {
      // After a failure that was not final, this lets the user decide again.
      running.delete(confirmationId);
    }
  };
