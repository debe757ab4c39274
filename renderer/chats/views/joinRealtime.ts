/*
 * Keeps the chat views and their counts up to date while realtime events arrive. Importing this
 * module registers the handlers, and each returns an action or a thunk, or undefined when there is
 * nothing to do. Where an event says exactly what has changed, the loaded lists are changed at
 * once; counts and anything the event leaves open are requested from the server. Several handlers
 * can belong to one event, so look for all of them before changing what an event does.
 */
import type { AppThunk } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { findChatByRoomId } from '../store/findChatByRoomId';
import { chatViewsActions, selectOpenChatView } from './chatViewsSlice';
import { deletedRoomsActions } from './deleted/deletedRoomsSlice';
import { refreshDeletedRoomsIfOpen } from './deleted/deletedRoomThunks';
import { refreshReminders } from './saved/reminderThunks';
import { savedActions } from './saved/savedSlice';
import { refreshSaved } from './saved/savedThunks';
import { changeLists } from './shared/listChanges';
import { messageEditedInViews, messageGoneFromViews } from './shared/messageInViews';
import { shouldRefreshCount } from './shouldRefreshCount';
import { refreshUnreadGroups } from './unreads/refreshUnreadGroups';
import { unreadsViewActions } from './unreads/unreadsViewSlice';
import {
  onThreadsChanged,
  refreshMentions,
  refreshShownList,
  refreshThreadsBadge,
  refreshViewBadges,
} from './viewBadges';

onRealtime('threadsChanged', onThreadsChanged);
onRealtime('mentionsChanged', refreshMentions);
onRealtime('roomMarkedRead', (): AppThunk => {
  return (dispatch, getState) => {
    if (shouldRefreshCount(getState(), 'mentions')) void dispatch(refreshMentions());
  };
});
// This handler waits for the counts and throws when they couldn't be read, so its promise is
// rejected. The other handlers start their requests without waiting for the result.
onRealtime('threadsStale', (): AppThunk<Promise<void>> => {
  return async (dispatch) => {
    if (!(await dispatch(refreshViewBadges()))) throw new Error('the counts of the views could not be read');
  };
});

onRealtime('threadRead', ({ rootId }): AppThunk => {
  return (dispatch) => {
    // The list changes at once, and the counts follow when the server has answered.
    dispatch(changeLists(chatViewsActions.threadRead(Number(rootId))));
    void dispatch(refreshViewBadges());
  };
});
onRealtime('threadFollowed', ({ rootId, following }): AppThunk => {
  return (dispatch) => {
    // Uses the same action as an unfollow that has finished in this app, so the thread leaves the
    // list in the same way. A newly followed thread only changes the badge here.
    const left = chatViewsActions.unfollowFinished({ rootServerId: Number(rootId), unfollowed: true });
    if (!following) dispatch(changeLists(left));
    void dispatch(refreshThreadsBadge());
  };
});

// Handles only replies, whose thread has to be updated. For other messages it returns undefined,
// and the second handler of `messageRemoved` below takes the message out of the views.
onRealtime('messageRemoved', ({ serverId, parentThread }) =>
  parentThread ? chatViewsActions.threadLineChanged({ ...parentThread, removedReplyId: serverId }) : undefined,
);
onRealtime('messageEdited', ({ serverId, body }) => changeLists(messageEditedInViews({ serverId, body })));
onRealtime('messageRemoved', ({ serverId }) => changeLists(messageGoneFromViews(serverId)));
// After a message was edited or deleted in a room that the user hasn't opened, only `roomRecounted` arrives. It doesn't
// identify the message, so all views that could show it are updated.
onRealtime('roomRecounted', ({ roomId }): AppThunk => {
  return (dispatch, getState) => {
    const view = selectOpenChatView(getState());
    if (shouldRefreshCount(getState(), 'mentions')) void dispatch(refreshMentions());
    // An open list of threads is loaded again as a whole. Otherwise at most the number on the
    // badge is requested.
    if (view === 'threads') void dispatch(refreshShownList('threads'));
    else if (shouldRefreshCount(getState(), 'threads')) void dispatch(refreshThreadsBadge());
    // The views of unread messages identify a group by chat and not by room. If the room has no
    // chat here, there is no group to mark.
    const chatId = findChatByRoomId(getState(), roomId)?.id;
    // The group is marked before the refresh below starts, and also while another view is open.
    if (chatId) dispatch(unreadsViewActions.groupStale(chatId));
    if (view === 'unreads') void dispatch(refreshUnreadGroups());
  };
});

onRealtime('reminderDue', ({ reminderId }): AppThunk => {
  return (dispatch) => {
    // Without an ID, no single reminder can be removed, and the refresh below has to bring the
    // list up to date.
    if (reminderId) dispatch(changeLists(savedActions.reminderRemoved(reminderId)));
    dispatch(refreshReminders());
  };
});
onRealtime('othersStale', refreshReminders);
onRealtime('othersStale', refreshSaved);

onRealtime('roomLeft', ({ roomId }): AppThunk => {
  return (dispatch, getState) => {
    // Takes the room out of the lists first, so they don't have to wait for the requests below.
    dispatch(changeLists(chatViewsActions.roomLeftViews(roomId)));
    if (shouldRefreshCount(getState(), 'threads')) void dispatch(refreshThreadsBadge());
    if (shouldRefreshCount(getState(), 'mentions')) void dispatch(refreshMentions());
  };
});
// Does nothing unless the view of deleted rooms is open. That is enough, because opening it loads
// the list anyway.
onRealtime('roomLeft', refreshDeletedRoomsIfOpen);
onRealtime('othersStale', refreshDeletedRoomsIfOpen);
onRealtime('othersStale', (): AppThunk => {
  return (dispatch, getState) => {
    // Any group may be out of date now, so all are marked, but they are requested only if the user
    // is looking at them.
    dispatch(unreadsViewActions.groupsStale());
    if (selectOpenChatView(getState()) === 'unreads') void dispatch(refreshUnreadGroups());
  };
});
// No event reports that the user has unfollowed a thread, saved a message or set a reminder on another device. So all
// of these are loaded again when the user is active after a break.
for (const refresh of [refreshViewBadges, refreshSaved, refreshReminders]) onRealtime('personBack', () => refresh());
// The restored room can contain unread threads and mentions, so their numbers are loaded again.
onRealtime('roomRestored', () => refreshViewBadges());
// Also arrives safely after a restore in this app: if the row has already gone, `removeRow`
// changes nothing, so `removedSincePage` doesn't count the room twice.
onRealtime('roomRestored', ({ roomId }) => deletedRoomsActions.deletedRoomRestoredElsewhere(roomId));
