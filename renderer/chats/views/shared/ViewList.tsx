/*
 * Turns the state of a paged list into what the user sees: a failure placeholder, a loading or
 * empty placeholder, or the rows with notices above and a button for the next page below. It keeps
 * no state itself; the caller passes the list and the rows as children, and the callbacks lead
 * back to the caller.
 */
import { Button } from '@mantine/core';
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { ListPlaceholder } from '../../../foundation/controls/ListPlaceholder';
import { translator } from '../../../foundation/text/translator';
import { ErrorLine } from './ErrorLine';
import { ListReadFailedNotice } from './ListReadFailedNotice';
import type { PagedList } from './pagedList';
import styles from './ViewList.module.css';

interface LoadMoreProps {
  hasMore: boolean;
  loadingMore: boolean;
  onLoadMore: () => void;
}

export function LoadMore({ hasMore, loadingMore, onLoadMore }: LoadMoreProps) {
  if (!hasMore) return null;
  return (
    <div className={styles.more}>
      <Button variant="default" size="xs" loading={loadingMore} onClick={onLoadMore}>
        {translator.__('chat_load_more')}
      </Button>
    </div>
  );
}

interface ViewListProps {
  list: PagedList<unknown>;
  label: string;
  /**
   * Takes effect only while the list has rows, so an empty list never offers a next page.
   */
  hasMore: boolean;
  /** This and `refreshFailedText` are translation keys. `emptyText` and `emptyTitle` are already translated. */
  failedText: string;
  refreshFailedText?: string;
  emptyText: string;
  /**
   * If set, it takes the place of `emptyText`, which then becomes the detail.
   */
  emptyTitle?: string;
  icon: LucideIcon;
  onRetry: () => void;
  onLoadMore: () => void;
  /**
   * Closes an error that has no `readFailed`, for example when a quiet refresh failed while rows
   * were shown. Without it, that line has no close button.
   */
  onDismissError?: () => void;
  children: ReactNode;
}

/** A list that is loaded page by page, with its loading, empty and error states. */
export function ViewList(props: ViewListProps) {
  const { list, label, hasMore, failedText, emptyText, emptyTitle, icon, onRetry, onLoadMore, children } = props;
  const { status, rows, error, readFailed, loadingMore } = list;
  // Replaces the whole list. `pageFailed` sets this status only when there are no rows, so a
  // failed refresh keeps the rows and shows a notice instead.
  if (status === 'failed') {
    return <ListPlaceholder state="failed" text={error ?? translator.__(failedText)} onRetry={onRetry} />;
  }
  // Without rows, any status but "ready" shows the loading placeholder, so an "idle" list doesn't
  // claim to be empty before its first response.
  return (
    <>
      <ListReadFailedNotice
        list={list}
        onRetry={onRetry}
        onLoadMore={onLoadMore}
        refreshFailedText={props.refreshFailedText}
      />
      {error && !readFailed && <ErrorLine text={error} onDismiss={props.onDismissError} />}
      {rows.length === 0 && status !== 'ready' && <ListPlaceholder state="loading" />}
      {rows.length === 0 && status === 'ready' && (
        <ListPlaceholder state="empty" icon={icon} text={emptyTitle ?? emptyText} detail={emptyTitle && emptyText} />
      )}
      {rows.length > 0 && (
        <ul className={styles.list} aria-label={label} aria-busy={status === 'loading'}>
          {children}
        </ul>
      )}
      <LoadMore hasMore={hasMore && rows.length > 0} loadingMore={loadingMore} onLoadMore={onLoadMore} />
    </>
  );
}
