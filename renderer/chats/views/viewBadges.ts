import { log } from '../../foundation/log/log';
import {
  atSessionEnd,
  readLatest,
  startSessionTimer,
  stopSessionTimer,
  whileSignedIn,
} from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { setBadgeFromUnread } from '../../notifications/unreadBadge';
import type { RealtimeEvents } from '../../realtime/featureHooks';
import { chatService } from '../../server/chatService/chatService';
import { requireResponse } from '../../server/requireResponse';
import { reloadOpenThread } from '../../threads/threadEvents';
import { selectThreadPanel } from '../../threads/threadsSelectors';
import { selectOpenChatView } from './chatViewsSlice';
import { loadMentionsView, loadThreadsView } from './loadChatViews';
import { countRequestNames } from './shouldRefreshCount';
import { trackCountRequest } from './trackCountRequest';

/** Number of requests that have failed since the last successful one. Keyed by the `tag` that `loadBadge` gets. */
const failures = new Map<string, number>();
atSessionEnd(() => failures.clear());

/**
 * Calls `read`, which loads the number on a badge or the list of a view. Retries after a failure, because the next
 * event that would load the data again may come much later.
 */
const loadBadge =
  (tag: string, read: () => Promise<void>): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    stopSessionTimer(tag);
    const stillSignedIn = whileSignedIn(getState);
    try {
      await readLatest(tag, getState, read);
      failures.delete(tag);
      return true;
    } catch (failure) {
      log.warn(tag, failure);
      if (!stillSignedIn()) return false;
      const count = (failures.get(tag) ?? 0) + 1;
      failures.set(tag, count);
      startSessionTimer(tag, retryDelaySeconds(count) * 1000, () => void dispatch(loadBadge(tag, read)));
      return false;
    }
  };

export const refreshThreadsBadge = (): AppThunk<Promise<boolean>> => (dispatch, getState) =>
  dispatch(
    loadBadge(countRequestNames.threads, async () => {
      const stillSignedIn = whileSignedIn(getState);
      const takeCount = trackCountRequest();
      const response = requireResponse(await chatService.listThreads(getState().auth.sessionId, { limit: 1 }));
      if (!stillSignedIn()) return;
      dispatch(takeCount('allThreads', response.total_count));
      dispatch(takeCount('unreadThreads', response.unread_thread_count));
      dispatch(setBadgeFromUnread());
    }),
  );

export const refreshMentionsBadge = (): AppThunk<Promise<boolean>> => (dispatch, getState) =>
  dispatch(
    loadBadge(countRequestNames.mentions, async () => {
      const stillSignedIn = whileSignedIn(getState);
      const takeCount = trackCountRequest();
      const response = requireResponse(await chatService.listMentions(getState().auth.sessionId, { limit: 1 }));
      if (stillSignedIn()) dispatch(takeCount('unreadMentions', response.unread_count));
    }),
  );

const loads = { threads: loadThreadsView, mentions: loadMentionsView };

/** Loads the list of threads or mentions again if it is visible. Retries after a failure. */
export const refreshShownList =
  (view: keyof typeof loads): AppThunk<Promise<boolean>> =>
  (dispatch, getState) =>
    dispatch(
      loadBadge(`[chatViews/${view}]`, async () => {
        if (selectOpenChatView(getState()) !== view) return;
        if (!(await dispatch(loads[view]({ quiet: true })))) throw new Error('the list could not be read');
      }),
    );

/** Updates the number of unread mentions, and the list of mentions if it is shown. */
export const refreshMentions = (): AppThunk<Promise<boolean>> => async (dispatch) => {
  const [isCounted] = await Promise.all([dispatch(refreshMentionsBadge()), dispatch(refreshShownList('mentions'))]);
  return isCounted;
};

/**
 * Updates the numbers of unread threads and mentions, and their lists if they are shown. Resolves to true when both
 * numbers are up to date.
 */
export const refreshViewBadges = (): AppThunk<Promise<boolean>> => async (dispatch) => {
  const [threads, mentions] = await Promise.all([
    dispatch(refreshThreadsBadge()),
    dispatch(refreshMentions()),
    dispatch(refreshShownList('threads')),
  ]);
  return threads && mentions;
};

/**
 * Called when a followed thread has changed. Updates the numbers of unread threads and mentions, their visible lists,
 * and the thread itself if it is open.
 */
export const onThreadsChanged =
  ({ rootId }: RealtimeEvents['threadsChanged']): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const isOpen = selectThreadPanel(getState())?.rootServerId === Number(rootId);
    await Promise.all([dispatch(refreshViewBadges()), isOpen && dispatch(reloadOpenThread())]);
  };
