import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { toMentionRow } from '../../server/chatAdapters/listRows';
import { toThreadCard } from '../../server/chatAdapters/threads';
import { eachOf, numberOrNull } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { requireResponse } from '../../server/requireResponse';
import { chatViewsActions as actions, MENTIONS_PAGE_SIZE, THREADS_PAGE_SIZE } from './chatViewsSlice';
import { trackListRequest } from './shared/listChanges';
import { type PageRequest, trackRequests } from './shared/pagedList';
import { trackCountRequest } from './trackCountRequest';

const startThreadRequest = trackRequests(({ chatViews }) => chatViews.threads.nextBefore);
const startMentionRequest = trackRequests(({ chatViews: { mentions } }) => `${mentions.roomId}:${mentions.oldestId}`);

/** Loads the threads that the user follows. Resolves to false when loading fails. */
export const loadThreadsView =
  ({ more = false, quiet = false }: PageRequest = {}): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { loadingMore, nextBefore } = getState().chatViews.threads;
    if (more && (loadingMore || nextBefore === null)) return true;
    const isCurrent = startThreadRequest(getState, more);
    dispatch(actions.threadsLoadStarted({ more }));
    const reading = trackListRequest();
    const takeCount = trackCountRequest();
    try {
      const page = { before: more ? nextBefore : undefined, limit: THREADS_PAGE_SIZE };
      const response = requireResponse(await chatService.listThreads(getState().auth.sessionId, page));
      if (!isCurrent()) return true;
      const rows = eachOf(response.threads, toThreadCard);
      dispatch(reading.take(actions.threadsLoaded({ rows, nextBefore: numberOrNull(response.next_before), more })));
      dispatch(takeCount('unreadThreads', response.unread_thread_count));
      dispatch(takeCount('allThreads', response.total_count));
      return true;
    } catch (failure) {
      if (!isCurrent()) return true;
      log.warn('[chatViews/threads]', failure);
      dispatch(actions.threadsLoadFailed({ error: toServerRefusal(failure).message, more, quiet }));
      return false;
    } finally {
      reading.end();
    }
  };

/**
 * Loads the messages that mention the user, in all rooms or in the selected one. Resolves to false when loading fails.
 */
export const loadMentionsView =
  ({ more = false, quiet = false }: PageRequest = {}): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { loadingMore, hasMore, oldestId, roomId } = getState().chatViews.mentions;
    if (more && (loadingMore || !hasMore || oldestId === null)) return true;
    const isCurrent = startMentionRequest(getState, more);
    dispatch(actions.mentionsLoadStarted({ more }));
    const reading = trackListRequest();
    const takeCount = trackCountRequest();
    try {
      const page = { beforeId: more ? oldestId : undefined, limit: MENTIONS_PAGE_SIZE, roomId };
      const response = requireResponse(await chatService.listMentions(getState().auth.sessionId, page));
      if (!isCurrent()) return true;
      const rows = eachOf(response.mentions, toMentionRow);
      const end = { hasMore: Boolean(response.has_more), oldestId: numberOrNull(response.oldest_mention_id) };
      dispatch(reading.take(actions.mentionsLoaded({ roomId, rows, ...end, more })));
      if (roomId === null) dispatch(takeCount('unreadMentions', response.unread_count));
      return true;
    } catch (failure) {
      if (!isCurrent()) return true;
      log.warn('[chatViews/mentions]', failure);
      dispatch(actions.mentionsLoadFailed({ roomId, error: toServerRefusal(failure).message, more, quiet }));
      return false;
    } finally {
      reading.end();
    }
  };

export const filterMentionsByRoom =
  (roomId: number | null): AppThunk<Promise<void>> =>
  async (dispatch) => {
    dispatch(actions.mentionsFilterChanged(roomId));
    await dispatch(loadMentionsView());
  };
