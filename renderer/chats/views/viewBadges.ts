import { log } from '../../foundation/log/log';
import { readLatest, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { setBadgeFromUnread } from '../../notifications/unreadBadge';
import type { RealtimeEvents } from '../../realtime/featureHooks';
import { chatService } from '../../server/chatService/chatService';
import { reloadOpenThread } from '../../threads/threadEvents';
import { selectThreadPanel } from '../../threads/threadsSelectors';
import { chatViewsActions as actions, selectOpenChatView } from './chatViewsSlice';
import { loadMentionsView, loadThreadsView } from './loadChatViews';

/** Runs one reading at a time; resolves to whether it went well. */
async function readBadge(tag: string, getState: () => RootState, read: () => Promise<void>): Promise<boolean> {
  try {
    await readLatest(tag, getState, read);
    return true;
  } catch (failure) {
    log.warn(tag, failure);
    return false;
  }
}

export const refreshThreadsBadge = (): AppThunk<Promise<boolean>> => (dispatch, getState) =>
  readBadge('[chatViews/badge]', getState, async () => {
    const stillSignedIn = whileSignedIn(getState);
    const answer = await chatService.listThreads(getState().auth.sessionId, { limit: 1 });
    if (!answer || !stillSignedIn()) return;
    if (typeof answer.total_count === 'number') dispatch(actions.threadsTotalCountLoaded(answer.total_count));
    if (typeof answer.unread_thread_count !== 'number') return;
    dispatch(actions.unreadThreadCountLoaded(answer.unread_thread_count));
    dispatch(setBadgeFromUnread());
  });

export const refreshMentionsBadge = (): AppThunk<Promise<boolean>> => (dispatch, getState) =>
  readBadge('[chatViews/mentions-badge]', getState, async () => {
    const stillSignedIn = whileSignedIn(getState);
    const answer = await chatService.listMentions(getState().auth.sessionId, { limit: 1 });
    if (!stillSignedIn() || typeof answer?.unread_count !== 'number') return;
    dispatch(actions.unreadMentionCountLoaded(answer.unread_count));
  });

/** Counts the mentions again, and reads them again where they are shown. */
export const refreshMentions = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const isListShown = selectOpenChatView(getState()) === 'mentions';
  const [isCounted] = await Promise.all([
    dispatch(refreshMentionsBadge()),
    isListShown && dispatch(loadMentionsView({ quiet: true })),
  ]);
  return isCounted;
};

/** Resolves to whether both badges are up to date. */
export const refreshViewBadges = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const isListShown = selectOpenChatView(getState()) === 'threads';
  const [threads, mentions] = await Promise.all([
    dispatch(refreshThreadsBadge()),
    dispatch(refreshMentions()),
    isListShown && dispatch(loadThreadsView({ quiet: true })),
  ]);
  return threads && mentions;
};

/** Something happened in a thread that the person follows; it may be the one that stands open. */
export const onThreadsChanged =
  ({ rootId }: RealtimeEvents['threadsChanged']): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const isOpen = selectThreadPanel(getState())?.rootServerId === Number(rootId);
    await Promise.all([dispatch(refreshViewBadges()), isOpen && dispatch(reloadOpenThread())]);
  };
