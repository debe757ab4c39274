import { TriangleAlert } from 'lucide-react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { useRetryAfterOutage } from '../../../foundation/session/useRetryAfterOutage';
import { translator } from '../../../foundation/text/translator';
import type { PagedList } from './pagedList';
import styles from './ViewList.module.css';

interface ListReadFailedNoticeProps {
  list: Pick<PagedList<unknown>, 'status' | 'readFailed' | 'loadingMore' | 'error'>;
  /** Key of the text that is shown when the first page could not be loaded again and the rows may be outdated. */
  refreshFailedText?: string;
  onRetry: () => void;
  onLoadMore: () => void;
}

/** Shown above a list when it could not be refreshed, or when its next page could not be loaded. */
export function ListReadFailedNotice({ list, refreshFailedText, onRetry, onLoadMore }: ListReadFailedNoticeProps) {
  const { status, readFailed, loadingMore, error } = list;
  const isMore = readFailed === 'more';
  const readAgain = isMore ? onLoadMore : onRetry;
  const isShown = readFailed && status !== 'failed';
  useRetryAfterOutage(isShown ? readAgain : undefined);
  if (!isShown) return null;
  const text = isMore ? 'chat_list_more_failed' : (refreshFailedText ?? 'chat_list_refresh_failed');
  return (
    <div className={styles.notice} role="alert">
      <Icon icon={TriangleAlert} size={16} />
      <span>
        {translator.__(text)}
        {error && <small>{error}</small>}
      </span>
      <button
        type="button"
        className={controls.link}
        disabled={status === 'loading' || loadingMore}
        onClick={readAgain}
      >
        {translator.__('chat_try_again')}
      </button>
    </div>
  );
}
