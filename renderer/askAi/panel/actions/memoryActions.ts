/*
 * Deletes one remembered fact or all of them, through a shared thunk that differs only in the
 * request and in the success message. The store changes after the server has agreed, so a failed
 * request leaves the list as it was.
 */
import { selectSessionId } from '../../../auth/authSelectors';
import { log } from '../../../foundation/log/log';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';
import { describeFailure } from '../../../server/chatAdapters/failures';
import { clearAskAiMemory, forgetAskAiMemoryFact } from '../../service/library';
import { askAiActions } from '../../state/askAiSlice';

/**
 * `name` appears only in the log. `what` selects the request and is also the payload of the store
 * action, so `{ id: 7 }` forgets fact 7 in both places.
 */
const forget =
  (what: { id: number } | { all: true }, name: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token) return;
    const stillSignedIn = whileSignedIn(getState);
    try {
      await ('all' in what ? clearAskAiMemory(token) : forgetAskAiMemoryFact(token, what.id));
      if (!stillSignedIn()) return;
      dispatch(askAiActions.askAiMemoryForgotten(what));
      // Only clearing everything is confirmed with a toast. Forgetting a single fact shows none.
      if ('all' in what) showToast('ask_ai_memory_cleared', 'success');
    } catch (failure) {
      if (!stillSignedIn()) return;
      log.error('[askAi/panel]', `${name} failed`, describeFailure(failure));
      showToast('ask_ai_memory_forget_failed', 'error');
    }
  };

export const forgetAskAiMemoryFactAsync = (id: number): AppThunk<Promise<void>> => forget({ id }, 'forget');
export const forgetAllAskAiMemoryAsync = (): AppThunk<Promise<void>> => forget({ all: true }, 'forget all');
