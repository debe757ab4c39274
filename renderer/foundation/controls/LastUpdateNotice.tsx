import { Loader } from '@mantine/core';
import { useRetryAfterOutage } from '../session/useRetryAfterOutage';
import { translateFormat } from '../text/translateFormat';
import { translator } from '../text/translator';
import controls from './controls.module.css';
import styles from './LastUpdateNotice.module.css';

interface LastUpdateNoticeProps {
  loading: boolean;
  error: string | null | undefined;
  retry: () => void;
  /** True when an earlier version of the list is still shown. */
  populated?: boolean;
}

/** Shows that a list is loading or couldn't be loaded. Stays hidden while a visible list is refreshed. */
export function LastUpdateNotice({ loading, error, retry, populated = false }: LastUpdateNoticeProps) {
  useRetryAfterOutage(error ? retry : undefined);
  if (error) {
    return (
      <p className={styles.notice} role="status">
        <span>{populated ? translateFormat('home_showing_last_update', { error }) : error}</span>
        <button type="button" className={controls.link} onClick={retry}>
          {translator.__('drive_retry')}
        </button>
      </p>
    );
  }
  if (!loading || populated) return null;
  return (
    <p className={styles.notice} role="status">
      <Loader size={14} aria-hidden="true" />
      {translator.__('ai_notepad_loading')}
    </p>
  );
}
