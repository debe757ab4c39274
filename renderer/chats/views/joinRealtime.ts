import type { AppThunk } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { chatViewsActions, selectOpenChatView } from './chatViewsSlice';
import { deletedRoomsActions } from './deleted/deletedRoomsSlice';
import { refreshDeletedRoomsIfOpen } from './deleted/deletedRoomThunks';
import { refreshReminders } from './saved/reminderThunks';
import { savedActions } from './saved/savedSlice';
import { refreshSaved } from './saved/savedThunks';
import { refreshUnreadGroups } from './unreads/refreshUnreadGroups';
import { onThreadsChanged, refreshMentions, refreshThreadsBadge, refreshViewBadges } from './viewBadges';

/** What the views do about events. */

onRealtime('threadsChanged', onThreadsChanged);
onRealtime('mentionsChanged', refreshMentions);
onRealtime('threadsStale', (): AppThunk<Promise<void>> => {
  return async (dispatch) => {
    if (!(await dispatch(refreshViewBadges()))) throw new Error('the counts of the views could not be read');
  };
});

onRealtime('threadRead', ({ rootId }): AppThunk => {
  return (dispatch) => {
    dispatch(chatViewsActions.threadRead(Number(rootId)));
    void dispatch(refreshViewBadges());
  };
});
onRealtime('threadFollowed', ({ rootId, following }): AppThunk => {
  return (dispatch) => {
    if (!following) dispatch(chatViewsActions.unfollowFinished({ rootServerId: Number(rootId), unfollowed: true }));
    void dispatch(refreshThreadsBadge());
  };
});

onRealtime('messageRemoved', ({ serverId, parentThread }) =>
  parentThread ? chatViewsActions.threadLineChanged({ ...parentThread, removedReplyId: serverId }) : undefined,
);
onRealtime('messageRemoved', ({ serverId }) => savedActions.savedMessageGone(serverId));

onRealtime('reminderDue', ({ reminderId }): AppThunk => {
  return (dispatch) => {
    if (reminderId) dispatch(savedActions.reminderRemoved(reminderId));
    dispatch(refreshReminders());
  };
});
onRealtime('othersStale', refreshReminders);
onRealtime('othersStale', refreshSaved);

onRealtime('roomLeft', ({ roomId }): AppThunk => {
  return (dispatch, getState) => {
    dispatch(chatViewsActions.roomLeftViews(roomId));
    if (getState().chatViews.unreadThreadCount > 0) void dispatch(refreshThreadsBadge());
  };
});
onRealtime('roomLeft', refreshDeletedRoomsIfOpen);
onRealtime('othersStale', refreshDeletedRoomsIfOpen);
onRealtime('othersStale', (): AppThunk => {
  return (dispatch, getState) => {
    if (selectOpenChatView(getState()) === 'unreads') void dispatch(refreshUnreadGroups());
  };
});
onRealtime('roomRestored', ({ roomId }) => deletedRoomsActions.deletedRoomRestoredElsewhere(roomId));
