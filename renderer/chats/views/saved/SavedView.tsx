import { Bookmark } from 'lucide-react';
import { useId } from 'react';
import { busyKey } from '../../../foundation/busyKey';
import { ListPlaceholder } from '../../../foundation/controls/ListPlaceholder';
import { translator } from '../../../foundation/text/translator';
import type { ReminderRow as Reminder, SavedRow } from '../../../server/chatAdapters/records';
import { ChatViewPane } from '../shared/ChatViewPane';
import { ErrorLine } from '../shared/ErrorLine';
import { ListReadFailedNotice } from '../shared/ListReadFailedNotice';
import { LoadMore } from '../shared/ViewList';
import listStyles from '../shared/ViewList.module.css';
import { ReminderRow } from './ReminderRow';
import { SavedMessageRow } from './SavedMessageRow';
import styles from './SavedView.module.css';
import type { ReminderList, SavedList } from './savedSlice';

interface SavedViewProps {
  reminders: ReminderList;
  saved: SavedList;
  busy: readonly string[];
  onOpenReminder: (row: Reminder) => void;
  onCancelReminder: (row: Reminder) => void;
  onOpenSaved: (row: SavedRow) => void;
  onRemoveSaved: (row: SavedRow) => void;
  onLoadMore: () => void;
  onRetry: () => void;
}

function Reminders({ reminders, busy, onOpenReminder, onCancelReminder }: SavedViewProps) {
  const headingId = useId();
  if (reminders.rows.length === 0) return null;
  return (
    <section aria-labelledby={headingId}>
      <h3 id={headingId} className={styles.heading}>
        {translator.__('chat_reminders_heading')}
      </h3>
      <ul className={listStyles.list}>
        {reminders.rows.map((row) => (
          <ReminderRow
            key={row.id}
            row={row}
            isBusy={busy.includes(busyKey('reminder', row.id))}
            onOpen={onOpenReminder}
            onCancel={onCancelReminder}
          />
        ))}
      </ul>
      {reminders.hasMore && <p className={styles.note}>{translator.__('chat_reminders_more')}</p>}
    </section>
  );
}

function SavedMessages({ saved, busy, onOpenSaved, onRemoveSaved }: SavedViewProps) {
  const headingId = useId();
  if (saved.rows.length === 0) return null;
  return (
    <section aria-labelledby={headingId}>
      <h3 id={headingId} className={styles.heading}>
        {translator.__('chat_saved_messages_heading')}
      </h3>
      <ul className={listStyles.list} aria-busy={saved.status === 'loading'}>
        {saved.rows.map((row) => (
          <SavedMessageRow
            key={row.id}
            row={row}
            isBusy={busy.includes(busyKey('saved', row.id))}
            onOpen={onOpenSaved}
            onRemove={onRemoveSaved}
          />
        ))}
      </ul>
    </section>
  );
}

/** Shows the loading, error and empty states of the saved messages and reminders. */
function Faces({ reminders, saved, onRetry, onLoadMore }: SavedViewProps) {
  const hasFailed = saved.status === 'failed' || reminders.status === 'failed';
  const isEmpty = saved.rows.length === 0 && reminders.rows.length === 0;
  const failure = translator.__('chat_saved_load_failed');
  if (saved.status === 'failed' && reminders.rows.length === 0 && reminders.status !== 'loading') {
    return <ListPlaceholder state="failed" text={saved.error ?? failure} onRetry={onRetry} />;
  }
  const isToldAbove = saved.readFailed && saved.error === reminders.error;
  const other = (saved.readFailed ? null : saved.error) ?? reminders.error ?? (hasFailed ? failure : null);
  const error = isToldAbove ? null : other;
  const isLoading = [saved.status, reminders.status].some((status) => status === 'loading' || status === 'idle');
  return (
    <>
      <ListReadFailedNotice list={saved} onRetry={onRetry} onLoadMore={onLoadMore} />
      {error && <ErrorLine text={error} onRetry={hasFailed ? onRetry : undefined} />}
      {isEmpty && isLoading && <ListPlaceholder state="loading" />}
      {isEmpty && !isLoading && !hasFailed && (
        <ListPlaceholder state="empty" icon={Bookmark} text={translator.__('chat_saved_empty')} />
      )}
    </>
  );
}

export function SavedView(props: SavedViewProps) {
  const { saved, onLoadMore } = props;
  const hasMore = saved.nextBefore !== null && saved.rows.length > 0;
  return (
    <ChatViewPane icon={Bookmark} heading={translator.__('chat_saved')}>
      <Faces {...props} />
      <Reminders {...props} />
      <SavedMessages {...props} />
      <LoadMore hasMore={hasMore} loadingMore={saved.loadingMore} onLoadMore={onLoadMore} />
    </ChatViewPane>
  );
}
