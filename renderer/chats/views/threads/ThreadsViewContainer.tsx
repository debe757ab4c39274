/*
 * Connects the followed threads in the store to the cards on the screen. The rows of
 * `chatViews.threads` pass through `useShownOrder`, which keeps their places steady while the view
 * is open, and each becomes a `ThreadCard`. Clicks come back as dispatched thunks that open or
 * unfollow a thread, while retries and further pages go through `loadThreadsView`.
 */
import { MessagesSquare } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectCurrentUserId } from '../../../auth/authSelectors';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import type { ThreadCard as Card } from '../../../server/chatAdapters/records';
import { threadsYouFollowLabel } from '../../wording/threadLabels';
import { chatViewsActions, type ThreadList } from '../chatViewsSlice';
import { loadThreadsView } from '../loadChatViews';
import { openThreadFromCard } from '../openFromView';
import { ChatViewPane } from '../shared/ChatViewPane';
import { useShownOrder } from '../shared/useShownOrder';
import { ViewList } from '../shared/ViewList';
import { unfollowThreadAsync } from '../unfollowThreadAsync';
import { ThreadCard } from './ThreadCard';

function countOf({ status, rows, totalCount, nextBefore }: ThreadList): string | null {
  // Loading hides the count only while there are no rows. With 20 rows on screen, a reload or a
  // request for more keeps the label instead of making it flicker.
  const isUnknown = status === 'idle' || status === 'failed' || (status === 'loading' && rows.length === 0);
  return isUnknown ? null : threadsYouFollowLabel(totalCount, rows.length, nextBefore !== null);
}

/**
 * Stays outside the component because `useShownOrder` has it as a dependency: a new function at
 * each render would sort the list each time. A thread without a reply time gets 0 and so goes
 * below those with one.
 */
const placeOf = ({ rootServerId, lastReplyAt }: Card) => ({ id: rootServerId, at: lastReplyAt ?? 0 });

/** Lists the threads that the user follows. */
export function ThreadsViewContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const threads = useSelector(({ chatViews }: RootState) => chatViews.threads);
  // False while the list still shows the threads as they were when the view was last open.
  const [isLoaded, setLoaded] = useState(false);
  useEffect(() => {
    // Nothing sets this back to false, so a later reload in the same visit doesn't by itself start
    // the order over.
    if (threads.status === 'ready') setLoaded(true);
  }, [threads.status]);
  const rows = useShownOrder(threads.rows, placeOf, isLoaded);
  const currentUserId = useSelector(selectCurrentUserId);
  // These callbacks keep their identity between renders, which lets `memo` skip the cards whose
  // other props didn't change.
  const open = useCallback((card: Card) => void dispatch(openThreadFromCard(card)), [dispatch]);
  const unfollow = useCallback((card: Card) => void dispatch(unfollowThreadAsync(card)), [dispatch]);
  const heading = translator.__('chat_threads');
  return (
    <ChatViewPane icon={MessagesSquare} heading={heading} count={countOf(threads)}>
      <ViewList
        list={threads}
        label={heading}
        hasMore={threads.nextBefore !== null}
        failedText="chat_threads_load_failed"
        emptyText={translator.__('chat_threads_empty')}
        icon={MessagesSquare}
        onRetry={() => dispatch(loadThreadsView())}
        onLoadMore={() => dispatch(loadThreadsView({ more: true }))}
        onDismissError={() => dispatch(chatViewsActions.threadsErrorCleared())}
      >
        {rows.map((card) => (
          <ThreadCard
            key={card.rootServerId}
            card={card}
            isUnfollowing={threads.unfollowing.includes(card.rootServerId)}
            currentUserId={currentUserId}
            onOpenThread={open}
            onUnfollow={unfollow}
          />
        ))}
      </ViewList>
    </ChatViewPane>
  );
}
