/*
 * Shows an alert in place of content that failed to render, with a button that hands the retry to
 * the caller through `onRetry`.
 */
import { translator } from '../text/translator';
import styles from './controls.module.css';

export function RenderFailed({ onRetry }: { onRetry: () => void }) {
  return (
    <p role="alert" className={styles.renderFailed}>
      {translator.__('render_failed')}{' '}
      <button type="button" className={styles.link} onClick={onRetry}>
        {translator.__('try_again')}
      </button>
    </p>
  );
}
