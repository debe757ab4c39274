/*
 * Renders a row with a star, a translated text and a button, and keeps no state of its own.
 * `ComposerStrips` decides when it appears, and a click only calls `onDisarm`, which there turns
 * the mark off and returns the focus to the input.
 */
import { Star, X } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './ComposerStrips.module.css';

/** Shows that everybody will be asked to confirm the next message. */
export function ImportantStrip({ onDisarm }: { onDisarm: () => void }) {
  return (
    <div className={styles.strip} data-testid="important-strip">
      <Icon icon={Star} size={16} fill="currentColor" className={styles.important} />
      <span className={styles.text}>{translator.__('chat_important_armed')}</span>
      <button
        type="button"
        className={controls.iconButton}
        title={translator.__('chat_important_unset')}
        data-testid="important-strip-unset"
        onClick={onDisarm}
      >
        <Icon icon={X} size={16} />
      </button>
    </div>
  );
}
