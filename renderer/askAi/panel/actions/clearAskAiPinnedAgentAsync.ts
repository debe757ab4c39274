import { selectSessionId } from '../../../auth/authSelectors';
import { log } from '../../../foundation/log/log';
import type { AppThunk } from '../../../foundation/store/store';
import { describeFailure } from '../../../server/chatAdapters/failures';
import { unpinAskAiAgent } from '../../service/library';
import { askAiActions } from '../../state/askAiSlice';

/** The next questions go to whichever agent fits. */
export const clearAskAiPinnedAgentAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const token = selectSessionId(getState());
  if (!token) return;
  dispatch(askAiActions.askAiPinnedAgentSet(null));
  try {
    await unpinAskAiAgent(token);
  } catch (failure) {
    log.warn('[askAi/panel]', 'pin clear failed', describeFailure(failure));
  }
};
