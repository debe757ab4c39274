import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { toMentionRow } from '../../server/chatAdapters/listRows';
import { toThreadCard } from '../../server/chatAdapters/threads';
import { eachOf, numberOrNull } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { chatViewsActions as actions, MENTIONS_PAGE_SIZE, THREADS_PAGE_SIZE } from './chatViewsSlice';
import { answersThatCount, type PageRequest } from './shared/pagedList';

const threadAnswers = answersThatCount(({ chatViews }) => chatViews.threads.nextBefore);
const mentionAnswers = answersThatCount(({ chatViews: { mentions } }) => `${mentions.roomId}:${mentions.oldestId}`);

/** Reads the threads that the person follows. */
export const loadThreadsView =
  ({ more = false, quiet = false }: PageRequest = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { loadingMore, nextBefore } = getState().chatViews.threads;
    if (more && (loadingMore || nextBefore === null)) return;
    const counts = threadAnswers(getState, more);
    dispatch(actions.threadsLoadStarted({ more }));
    try {
      const page = { before: more ? nextBefore : undefined, limit: THREADS_PAGE_SIZE };
      const answer = await chatService.listThreads(getState().auth.sessionId, page);
      if (!counts()) return;
      if (!answer) {
        dispatch(actions.threadsLoadFailed({ error: null, more, quiet }));
        return;
      }
      const rows = eachOf(answer.threads, toThreadCard);
      dispatch(actions.threadsLoaded({ rows, nextBefore: numberOrNull(answer.next_before), more }));
      if (typeof answer.unread_thread_count === 'number') {
        dispatch(actions.unreadThreadCountLoaded(answer.unread_thread_count));
      }
      if (typeof answer.total_count === 'number') dispatch(actions.threadsTotalCountLoaded(answer.total_count));
    } catch (failure) {
      if (!counts()) return;
      log.warn('[chatViews/threads]', failure);
      dispatch(actions.threadsLoadFailed({ error: toServerRefusal(failure).message, more, quiet }));
    }
  };

/** Reads the messages that mention the person, in all rooms or in the chosen one. */
export const loadMentionsView =
  ({ more = false, quiet = false }: PageRequest = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { loadingMore, hasMore, oldestId, roomId } = getState().chatViews.mentions;
    if (more && (loadingMore || !hasMore || oldestId === null)) return;
    const counts = mentionAnswers(getState, more);
    dispatch(actions.mentionsLoadStarted({ more }));
    try {
      const page = { beforeId: more ? oldestId : undefined, limit: MENTIONS_PAGE_SIZE, roomId };
      const answer = await chatService.listMentions(getState().auth.sessionId, page);
      if (!counts()) return;
      if (!answer) {
        dispatch(actions.mentionsLoadFailed({ roomId, error: null, more, quiet }));
        return;
      }
      dispatch(
        actions.mentionsLoaded({
          roomId,
          rows: eachOf(answer.mentions, toMentionRow),
          hasMore: Boolean(answer.has_more),
          oldestId: numberOrNull(answer.oldest_mention_id),
          more,
        }),
      );
      if (roomId === null && typeof answer.unread_count === 'number') {
        dispatch(actions.unreadMentionCountLoaded(answer.unread_count));
      }
    } catch (failure) {
      if (!counts()) return;
      log.warn('[chatViews/mentions]', failure);
      dispatch(actions.mentionsLoadFailed({ roomId, error: toServerRefusal(failure).message, more, quiet }));
    }
  };

export const filterMentionsByRoom =
  (roomId: number | null): AppThunk<Promise<void>> =>
  async (dispatch) => {
    dispatch(actions.mentionsFilterChanged(roomId));
    await dispatch(loadMentionsView());
  };
