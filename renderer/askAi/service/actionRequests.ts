/*
 * Sends the user's decision on an action that needs confirmation. Confirming and cancelling differ
 * only in the path, and both go through `settle`, which turns a failed request into a returned
 * `code`. Callers therefore check the result and need no `catch` for a refused request.
 */
import { actionRequestResponseSchema } from '../../server/apiSchemas/askAi';
import { toActionRequest } from '../../server/chatAdapters/aiAffordances';
import { describeFailure } from '../../server/chatAdapters/failures';
import type { ActionRequest } from '../../server/chatAdapters/records';
import { isPayload } from '../../server/chatAdapters/valueRules';
import type { Token } from '../../server/chatService/serviceAnswers';
import { aiAskV1 } from '../../server/endpoints/aiAskV1';
import { askChecked } from './askAiResponseCheck';

/**
 * The updated request to confirm an action, or an error code. If another user has already confirmed or cancelled the
 * action, the server's error contains the updated request.
 */
type ActionOutcome = { actionRequest: ActionRequest } | { code: string };

async function settle(token: Token, path: string): Promise<ActionOutcome> {
  try {
    const response = await askChecked('settleAction', actionRequestResponseSchema, token, 'POST', path);
    if (!response) return { code: 'no_response' };
    // `askChecked` also returns a response that failed its schema, so the conversion can still
    // come back empty here.
    const actionRequest = toActionRequest(response.action_request);
    return actionRequest ? { actionRequest } : { code: 'malformed_response' };
  } catch (failure) {
    // A thrown value can be anything, so its type is checked before a field is read. An error with
    // a usable request counts as an outcome of the same shape as a success, and its failure code
    // is dropped.
    const actionRequest = isPayload(failure) ? toActionRequest(failure.action_request) : undefined;
    return actionRequest ? { actionRequest } : { code: describeFailure(failure) };
  }
}

export const confirmAskAiAction = (token: Token, actionRequestId: string) =>
  settle(token, aiAskV1.actionConfirm(actionRequestId));
export const cancelAskAiAction = (token: Token, actionRequestId: string) =>
  settle(token, aiAskV1.actionCancel(actionRequestId));
