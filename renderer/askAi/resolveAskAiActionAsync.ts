/*
 * Sends the user's decision about a proposed action and writes the outcome into the message that
 * proposed it. Confirming and cancelling share one routine and differ only in the service call and
 * the log label. While a request is running, `resolvingActionIds` in the store marks the action as
 * busy, and a further decision about it is ignored.
 */
import { selectSessionId } from '../auth/authSelectors';
import { updateMessage } from '../conversation/store/messageUpdates';
import { log } from '../foundation/log/log';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';
import { cancelAskAiAction, confirmAskAiAction } from './service/actionRequests';
import { askAiActions } from './state/askAiSlice';

interface Decision {
  actionRequestId: string;
  /** ID of the message that proposes the action. */
  messageId: string;
}

/** Confirms or cancels an action that the assistant has proposed in a message. The message then shows the outcome. */
const resolveAskAiActionAsync =
  (
    { actionRequestId, messageId }: Decision,
    settle: typeof confirmAskAiAction,
    label: string,
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const sessionId = selectSessionId(getState());
    if (!sessionId || !actionRequestId || !messageId || getState().askAi.resolvingActionIds[actionRequestId]) return;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(askAiActions.askAiActionResolveStarted({ actionRequestId }));
    const outcome = await settle(sessionId, actionRequestId);
    // Has to come before any dispatch, so that a late reply doesn't change the store after the
    // session has ended.
    if (!stillSignedIn()) return;
    dispatch(askAiActions.askAiActionResolveFinished({ actionRequestId }));
    if ('code' in outcome) {
      log.error(`[askAi/${label}]`, outcome.code);
      showToast('ask_ai_action_failed', 'error');
      return;
    }
    // Read after the request, not before it, so that affordances that changed meanwhile are kept.
    // Fields of the outcome replace those of the same name.
    const affordances = getState().messages.byId.get(messageId)?.aiAffordances;
    dispatch(updateMessage({ id: messageId, aiAffordances: { ...affordances, ...outcome } }));
  };

export const confirmAskAiActionAsync = (decision: Decision) =>
  resolveAskAiActionAsync(decision, confirmAskAiAction, 'confirmAction');
export const cancelAskAiActionAsync = (decision: Decision) =>
  resolveAskAiActionAsync(decision, cancelAskAiAction, 'cancelAction');
