/*
 * Shows the deleted rooms from the store and offers to restore them. It doesn't request the first
 * page itself: `openRecentlyDeletedView` does that when it shows the view, and this component
 * loads again only on a retry or for more rows. A click in a row starts a restore, and the
 * resulting store changes come back as new props for the rows.
 */
import { RotateCcw } from 'lucide-react';
import { useCallback } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { HOUR_MS } from '../../../../common/durations';
import { selectCurrentUserId } from '../../../auth/authSelectors';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import type { DeletedRoomRow as DeletedRoom } from '../../../server/chatAdapters/records';
import { deletedEmptyText, deletedIntroText, restoreWindowDays } from '../../wording/deletedRoomLabels';
import { ChatViewPane } from '../shared/ChatViewPane';
import { ViewList } from '../shared/ViewList';
import { DeletedRoomRow } from './DeletedRoomRow';
import styles from './DeletedRoomRow.module.css';
import { loadDeletedRooms, restoreDeletedRoomAsync } from './deletedRoomThunks';

/** Lists the rooms that were recently deleted for everybody. Some of them can no longer be restored. */
export function RecentlyDeletedContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const view = useSelector(({ deletedRooms }: RootState) => deletedRooms);
  const currentUserId = useSelector(selectCurrentUserId);
  // The function stays the same between renders, so it isn't a changed prop for the rows. The
  // promise can be dropped, because the thunk handles a refused restore itself and stores the
  // error.
  const restore = useCallback((row: DeletedRoom) => void dispatch(restoreDeletedRoomAsync(row)), [dispatch]);
  // Only one restore runs at a time. While `restoringId` is 5, row 5 is shown as restoring and the
  // other rows as busy.
  const { status, rows, admin, restoringId } = view;
  // The stored value is null until a server has sent a positive number of days. The intro, the
  // empty text and the rows share this result, so they name the same period.
  const days = restoreWindowDays(view.restoreWindowDays);
  const heading = translator.__('chat_recently_deleted');
  // Rounded to the hour, because all rows are rendered again whenever this time changes.
  const now = Math.floor(Date.now() / HOUR_MS) * HOUR_MS;
  return (
    <ChatViewPane icon={RotateCcw} heading={heading} isBusy={status === 'loading'}>
      <p className={styles.intro}>{deletedIntroText(admin, days)}</p>
      <ViewList
        list={view}
        label={heading}
        hasMore={view.hasMore}
        failedText="chat_recently_deleted_load_failed"
        refreshFailedText="chat_recently_deleted_refresh_failed"
        emptyTitle={translator.__('chat_recently_deleted_empty_title')}
        emptyText={deletedEmptyText(admin, days)}
        icon={RotateCcw}
        onRetry={() => dispatch(loadDeletedRooms())}
        onLoadMore={() => dispatch(loadDeletedRooms({ more: true }))}
      >
        {rows.map((row) => (
          <DeletedRoomRow
            key={row.id}
            row={row}
            currentUserId={currentUserId}
            now={now}
            windowDays={days}
            admin={admin}
            isRestoring={restoringId === row.id}
            isBusy={restoringId !== null && restoringId !== row.id}
            onRestore={restore}
          />
        ))}
      </ViewList>
    </ChatViewPane>
  );
}
