/*
 * Draws an error as a single alert line with up to two buttons, each present only if its callback
 * was passed. The retry callback serves both the button and the hook for outages, so a retry needs
 * no click in that case.
 */
import { TriangleAlert, X } from 'lucide-react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { useRetryAfterOutage } from '../../../foundation/session/useRetryAfterOutage';
import { translator } from '../../../foundation/text/translator';
import styles from './ViewList.module.css';

interface ErrorLineProps {
  text: string;
  onRetry?: () => void;
  onDismiss?: () => void;
}

/** Shows an error in one line, for example above a list whose rows are still visible. */
export function ErrorLine({ text, onRetry, onDismiss }: ErrorLineProps) {
  // Must run on each render, even without `onRetry`, because React hooks can't be conditional.
  // With undefined there is nothing to repeat.
  useRetryAfterOutage(onRetry);
  return (
    <div className={styles.notice} role="alert">
      <Icon icon={TriangleAlert} size={16} />
      <span dir="auto">{text}</span>
      {onRetry && (
        <button type="button" className={controls.link} onClick={onRetry}>
          {translator.__('chat_try_again')}
        </button>
      )}
      {onDismiss && (
        <button type="button" className={controls.iconButton} title={translator.__('close_word')} onClick={onDismiss}>
          <Icon icon={X} size={16} />
        </button>
      )}
    </div>
  );
}
