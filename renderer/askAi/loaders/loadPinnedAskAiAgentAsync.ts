/*
 * Asks the server for the pinned agent and stores it for the open conversation. The request
 * carries the token but no conversation id, so the thunk remembers which conversation was open and
 * starts again if it is another one when the response arrives. A failure is logged and leaves the
 * stored agent as it was.
 */
import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { filledTextOrNull, isPayload } from '../../server/chatAdapters/valueRules';
import { requireResponse } from '../../server/requireResponse';
import type { AskAiPinnedAgent } from '../records/askAiRecords';
import { getPinnedAskAiAgent } from '../service/library';
import { askAiActions } from '../state/askAiSlice';

/**
 * Both a label and a domain are required: a value with a label alone gives null. A missing agent
 * leaves its key out of the result instead of setting it to null.
 */
function toPinnedAgent(value: unknown): AskAiPinnedAgent | null {
  if (!isPayload(value)) return null;
  const label = filledTextOrNull(value.label);
  const domain = filledTextOrNull(value.domain);
  const agent = filledTextOrNull(value.agent);
  return label && domain ? { label, domain, ...(agent && { agent }) } : null;
}

/**
 * Loads which agent answers in the open conversation. If the user opens another conversation in the meantime, the
 * response is outdated, so the agent is loaded again.
 */
export const loadPinnedAskAiAgentAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const token = selectSessionId(getState());
  if (!token) return;
  const stillSignedIn = whileSignedIn(getState);
  const { conversationId } = getState().askAi;
  try {
    const response = requireResponse(await getPinnedAskAiAgent(token));
    // Comes before the comparison of conversations, because a change of user can change the open
    // conversation too, and would then start a needless load.
    if (!stillSignedIn()) return;
    if (getState().askAi.conversationId !== conversationId) return await dispatch(loadPinnedAskAiAgentAsync());
    dispatch(askAiActions.askAiPinnedAgentSet(toPinnedAgent(response.pinned_agent)));
  } catch (failure) {
    log.warn('[askAi/panel]', 'pinned agent load failed', describeFailure(failure));
  }
};
