/*
 * Loads the list of conversations, searches them, and opens an earlier one. The session, the list,
 * the search or the transcript may change during a request, so the thunks remember what they
 * started from and compare it before they store a result. The list is compared by its revision, a
 * search by the request id in the store, and an opened conversation by a counter together with its
 * transcript. Opening a conversation also refreshes the list, and leaves the messages to
 * `loadAskAiHistoryAsync`.
 */
import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { readLatest, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { describeFailure } from '../../server/chatAdapters/failures';
import { eachOf, filledTextOrNull, isPayload } from '../../server/chatAdapters/valueRules';
import { NoResponse, requireResponse } from '../../server/requireResponse';
import type { AskAiThread } from '../records/askAiRecords';
import { toAskAiMessages } from '../records/toAskAiMessages';
import { toAskAiThread } from '../records/toAskAiThread';
import { getAskAiHistory, listAskAiConversations, resumeAskAiConversation } from '../service/conversations';
import { askAiActions } from '../state/askAiSlice';
import { HISTORY_PAGE_SIZE, loadAskAiHistoryAsync } from './loadAskAiHistoryAsync';
import { matchSnippet } from './matchSnippet';
import { whileTranscriptUnchanged } from './whileTranscriptUnchanged';

/**
 * The number of conversations whose matching text one search reads at the same time.
 */
const MATCH_READERS = 4;

/**
 * A response without an array of conversations counts as a failure, so that the callers report an
 * error instead of an empty list.
 */
function threadsOf(response: Awaited<ReturnType<typeof listAskAiConversations>>): AskAiThread[] {
  if (!Array.isArray(response?.conversations)) throw new NoResponse();
  return eachOf(response.conversations, toAskAiThread);
}

/** Loads the list of conversations. If one was renamed or pinned meanwhile, the list is outdated and loaded again. */
const readThreads = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  const { threadsRevision } = getState().askAi;
  const response = await listAskAiConversations(selectSessionId(getState()));
  if (!stillSignedIn()) return;
  const threads = threadsOf(response);
  // Nothing has been stored before this check, so neither the outdated list nor its permission
  // flag reaches the store.
  if (getState().askAi.threadsRevision !== threadsRevision) return dispatch(readThreads());
  dispatch(askAiActions.askAiThreadManagementAllowed(response?.can_update_conversations === true));
  dispatch(askAiActions.askAiThreadsLoaded(threads));
};

export const loadAskAiThreadsAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  if (!selectSessionId(getState())) return;
  const stillSignedIn = whileSignedIn(getState);
  // While a loaded list is loaded again, its rows must not move.
  if (getState().askAi.threadsStatus !== 'loaded') dispatch(askAiActions.askAiThreadsLoading());
  try {
    await readLatest('askAi/threads', getState, () => dispatch(readThreads()));
  } catch (failure) {
    // A request of the previous session that fails late must not mark the list of the next user as
    // failed.
    if (!stillSignedIn()) return;
    log.warn('[askAi/panel]', 'threads load failed', describeFailure(failure));
    dispatch(askAiActions.askAiThreadsFailed());
  }
};

/** Searches for conversations, then loads the matching text of each. A new search cancels the previous one. */
export const searchAskAiThreadsAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const token = selectSessionId(getState());
  const query = getState().askAi.threadSearch.query.trim();
  if (!token || !query) return;
  const stillSignedIn = whileSignedIn(getState);
  const requestId = crypto.randomUUID();
  // Holds after the next dispatch, which puts the request id into the store. Another search
  // replaces the id there and thereby ends this one.
  const isWanted = () => stillSignedIn() && getState().askAi.threadSearch.requestId === requestId;
  dispatch(askAiActions.askAiThreadSearchStarted({ query, requestId }));

  let threads: AskAiThread[];
  try {
    threads = threadsOf(await listAskAiConversations(token, query));
  } catch (failure) {
    if (!isWanted()) return;
    log.warn('[askAi/panel]', 'thread search failed', describeFailure(failure));
    dispatch(askAiActions.askAiThreadSearchFailed({ requestId }));
    return;
  }
  if (!isWanted()) return;
  // Makes a separate array for the store, so the rows appear while their texts are still loading,
  // and `readMatches` can empty `threads` without affecting them.
  const found = threads.map((thread): AskAiThread => ({ ...thread, matchStatus: 'loading' }));
  dispatch(askAiActions.askAiThreadSearchLoaded({ requestId, threads: found }));

  // Turns a failure into a result, so that one unreadable conversation does not stop the reading
  // of the others.
  const readMatch = async (threadId: string) => {
    try {
      const { messages } = requireResponse(
        await getAskAiHistory(token, threadId, { perPage: HISTORY_PAGE_SIZE, query }),
      );
      return { match: matchSnippet(toAskAiMessages(messages), query) };
    } catch {
      return { failed: true };
    }
  };
  const readMatches = async () => {
    // The loops share one queue. `shift` removes a thread before the loop waits, so no two loops
    // read the same one. Of ten threads, four are taken at once and the other six as loops become
    // free. When the search is no longer wanted, the loops stop.
    for (let thread = threads.shift(); thread && isWanted(); thread = threads.shift()) {
      const result = await readMatch(thread.id);
      if (isWanted()) dispatch(askAiActions.askAiThreadMatchLoaded({ requestId, threadId: thread.id, ...result }));
    }
  };
  await Promise.all(Array.from({ length: MATCH_READERS }, readMatches));
};

let lastResumed = 0;

/**
 * Opens an earlier conversation. Resolves to true when its messages are shown, and to false if loading fails, an answer
 * is being written in another conversation, or the user opens another one meanwhile.
 */
export const resumeAskAiThreadAsync =
  (id: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token) return false;
    lastResumed += 1;
    const choice = lastResumed;
    const { conversationId, transcriptStatus, status } = getState().askAi;
    if (id === conversationId) {
      dispatch(askAiActions.askAiComposerFocusRequested());
      return transcriptStatus === 'error' ? dispatch(loadAskAiHistoryAsync(id)) : true;
    }
    // Comes after the check for the open conversation, so the user can still choose the one in
    // which the answer is being written.
    if (status === 'streaming') {
      showToast('ask_ai_resume_wait', 'info');
      return false;
    }
    dispatch(askAiActions.askAiThreadResumed({ conversationId: id }));
    dispatch(askAiActions.askAiComposerFocusRequested());
    // Has to follow the resume action, which changes the open conversation. A snapshot from before
    // it would count as changed at once.
    const isUntouched = whileTranscriptUnchanged(getState);
    const isWanted = () => choice === lastResumed && isUntouched();
    try {
      const { conversation } = requireResponse(await resumeAskAiConversation(token, id));
      const resumedId = isPayload(conversation) && filledTextOrNull(conversation.id);
      // A response without a conversation id is handled like a failed request.
      if (!resumedId) throw new NoResponse();
      if (!isWanted()) return false;
      // Not awaited, so that refreshing the list does not delay the messages.
      void dispatch(loadAskAiThreadsAsync());
      return await dispatch(loadAskAiHistoryAsync(resumedId));
    } catch (failure) {
      // If the user has moved on, this failure concerns a conversation that is no longer shown, so
      // there is neither a toast nor an error status.
      if (!isWanted()) return false;
      log.error('[askAi/panel]', 'resume failed', describeFailure(failure));
      // The conversation view shows the loading error itself. The other views don't, so a toast is needed.
      if (getState().askAi.view.kind !== 'chat') showToast('ask_ai_resume_failed', 'error');
      dispatch(askAiActions.askAiTranscriptStatusChanged({ conversationId: id, status: 'error' }));
      return false;
    }
  };
