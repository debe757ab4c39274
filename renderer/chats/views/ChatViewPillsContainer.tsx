/*
 * Connects the buttons of the chat views to the store. Selectors supply the open view, the counts
 * and the flags, and the callbacks dispatch what a click asks for. No state is kept here, so a
 * button changes only after the store has changed. The counts of threads and mentions are also
 * requested here, once the first paint is over.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { afterFirstPaint } from '../../foundation/afterPaint';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { setIsShowUnreadChats } from '../lifecycle/chatUpdates';
import { ChatViewPills } from '../panel/ChatViewPills';
import { selectOpenChatView } from './chatViewsSlice';
import { openDraftsView, openMentionsView, openThreadsView, showChatView } from './openChatViews';
import { openSavedView } from './saved/savedThunks';
import { unreadsViewActions } from './unreads/unreadsViewSlice';
import { refreshMentionsBadge, refreshThreadsBadge } from './viewBadges';

/**
 * Threads exist only in channels. False when the user has no channel and can't get one, because the company has turned
 * off group chats.
 */
const selectHasThreads = ({ auth, chats }: RootState): boolean =>
  auth.conf.GroupChatsEnabled !== false || chats.byId.rows().some(isChannelChat);

/** Buttons that open the views of threads, mentions, saved messages, unread messages and drafts. */
export const ChatViewPillsContainer = withErrorHandler(function ChatViewPillsOfStore() {
  const dispatch = useDispatch<AppDispatch>();
  const openView = useSelector(selectOpenChatView);
  // A missing `GroupChatsEnabled` counts as allowed, because only `false` leads to the search for
  // a channel. The result is a boolean, so a change in the chats renders the buttons anew only
  // when the answer flips.
  const showThreads = useSelector(selectHasThreads);
  const unreadThreadCount = useSelector(({ chatViews }: RootState) => chatViews.unreadThreadCount);
  const unreadMentionCount = useSelector(({ chatViews }: RootState) => chatViews.unreadMentionCount);
  const unreadConversationCount = useSelector(({ chats }: RootState) => chats.unreadChatCount);
  const isOnlyUnread = useSelector(({ chats }: RootState) => chats.isShowOnlyUnreadChats);
  // `dispatch` stays the same, so this runs once per mount. The result of `afterFirstPaint` is
  // returned to React as the cleanup, so keep the arrow function without braces.
  useEffect(
    () =>
      afterFirstPaint(() => {
        void dispatch(refreshThreadsBadge());
        void dispatch(refreshMentionsBadge());
      }),
    [dispatch],
  );
  // Both dispatches are needed in this order: the groups are forgotten before the view is shown.
  const openUnreads = () => {
    dispatch(unreadsViewActions.groupsForgotten());
    dispatch(showChatView('unreads'));
  };
  // `toggleOnlyUnread` sends the opposite of the value in this render: with `isOnlyUnread` false,
  // it dispatches true.
  return (
    <ChatViewPills
      openView={openView}
      showThreads={showThreads}
      unreadThreadCount={unreadThreadCount}
      unreadMentionCount={unreadMentionCount}
      unreadConversationCount={unreadConversationCount}
      isOnlyUnread={isOnlyUnread}
      openThreads={() => dispatch(openThreadsView())}
      openMentions={() => dispatch(openMentionsView())}
      openSaved={() => dispatch(openSavedView())}
      openUnreads={openUnreads}
      openDrafts={() => dispatch(openDraftsView())}
      toggleOnlyUnread={() => dispatch(setIsShowUnreadChats(!isOnlyUnread))}
    />
  );
});
