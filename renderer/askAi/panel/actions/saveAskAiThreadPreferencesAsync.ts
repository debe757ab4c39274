/*
 * Saves a new title or the pinned state of a conversation. A pin shows at once and is taken back
 * on failure, while a title changes only with the server's record. That record then replaces the
 * one in the store, so the server has the last word in both cases.
 */
import { selectSessionId } from '../../../auth/authSelectors';
import { log } from '../../../foundation/log/log';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { describeFailure } from '../../../server/chatAdapters/failures';
import { NoResponse, requireResponse } from '../../../server/requireResponse';
import { searchAskAiThreadsAsync } from '../../loaders/threadLoaders';
import { toAskAiThread } from '../../records/toAskAiThread';
import { updateAskAiConversation } from '../../service/conversations';
import { askAiActions } from '../../state/askAiSlice';

/**
 * Changes only the pinned state and keeps the rest of the current record. Does nothing if the
 * conversation is not in the loaded list.
 */
const showPinned =
  (threadId: string, pinned: boolean): AppThunk =>
  (dispatch, getState) => {
    const thread = getState().askAi.threads.find(({ id }) => id === threadId);
    if (thread) dispatch(askAiActions.askAiThreadUpdated({ ...thread, pinned }));
  };

/** Renames or pins a conversation. Resolves to true when the server has saved the change. */
export const saveAskAiThreadPreferencesAsync =
  (threadId: string, change: { title: string } | { pinned: boolean }): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token) return false;
    const stillSignedIn = whileSignedIn(getState);
    // Takes effect at once. On a slow network, users would otherwise choose "Pin" again, and unpin the conversation.
    if ('pinned' in change) dispatch(showPinned(threadId, change.pinned));
    try {
      const thread = toAskAiThread(
        requireResponse(await updateAskAiConversation(token, threadId, change)).conversation,
      );
      if (!stillSignedIn()) return false;
      // A response without a usable record, or with that of another conversation, is treated as a
      // failure. The throw leads to the catch below, which also takes back the pin.
      if (thread?.id !== threadId) throw new NoResponse();
      dispatch(askAiActions.askAiThreadUpdated(thread));
      // Repeats an active search, as its results were fetched before the change. It is not
      // awaited, so the caller gets its result without waiting for the search.
      if (getState().askAi.threadSearch.query.trim()) void dispatch(searchAskAiThreadsAsync());
      return true;
    } catch (failure) {
      log.warn('[askAi/thread-preferences]', 'Could not save conversation preferences', describeFailure(failure));
      // Goes back to the opposite of the requested value: if pinning with `true` fails, the
      // conversation is shown with `false`. Nothing is restored for a title, because it was not
      // changed in advance.
      if ('pinned' in change && stillSignedIn()) dispatch(showPinned(threadId, !change.pinned));
      return false;
    }
  };
