/*
 * Removes the pin in the store first and on the server afterwards, and puts it back if the request
 * fails.
 */
import { selectSessionId } from '../../../auth/authSelectors';
import { log } from '../../../foundation/log/log';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';
import { describeFailure } from '../../../server/chatAdapters/failures';
import { unpinAskAiAgent } from '../../service/library';
import { askAiActions } from '../../state/askAiSlice';

/** Removes the pinned agent, so that the assistant chooses one for each question again. */
export const clearAskAiPinnedAgentAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const token = selectSessionId(getState());
  if (!token) return;
  const stillSignedIn = whileSignedIn(getState);
  // Remembers the pin and its conversation before the change, since both are needed for the way
  // back.
  const { pinnedAgent, conversationId } = getState().askAi;
  dispatch(askAiActions.askAiPinnedAgentSet(null));
  try {
    await unpinAskAiAgent(token);
  } catch (failure) {
    log.warn('[askAi/panel]', 'pin clear failed', describeFailure(failure));
    if (!stillSignedIn()) return;
    showToast('something_went_wrong', 'error');
    // Reads the state again, because it may have changed during the request. The old pin returns
    // only if the same conversation is open and no other agent has been pinned since. Otherwise it
    // would overwrite the newer choice.
    const { askAi } = getState();
    if (askAi.conversationId === conversationId && !askAi.pinnedAgent) {
      dispatch(askAiActions.askAiPinnedAgentSet(pinnedAgent));
    }
  }
};
