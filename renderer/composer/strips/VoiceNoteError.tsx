/*
 * Shows an error message with a close button. The close button and unmounting both end in
 * `onDismiss`, and the shared ref hook returns the focus to the input if it was lost with the
 * strip.
 */
import { X } from 'lucide-react';
import { useEffect, useEffectEvent } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './ComposerStrips.module.css';
import { useRefocusInput } from './useRefocusInput';

/** Shows why recording has failed. The error is cleared when the user opens another chat. */
export function VoiceNoteError({ message, onDismiss }: { message: string; onDismiss: () => void }) {
  const strip = useRefocusInput();
  const dismiss = useEffectEvent(onDismiss);
  // Runs only on unmount, which the parent's `key` causes on a change of chat. Listing `onDismiss`
  // as a dependency would clear the error whenever a new callback is passed.
  useEffect(() => () => dismiss(), []);
  return (
    <div ref={strip} className={`${styles.strip} ${styles.failed}`} data-testid="voice-note-error">
      <p className={styles.alert} role="alert">
        {message}
      </p>
      <button
        type="button"
        className={controls.iconButton}
        aria-label={translator.__('close_word')}
        onClick={onDismiss}
      >
        <Icon icon={X} size={16} />
      </button>
    </div>
  );
}
