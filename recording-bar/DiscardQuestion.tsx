/*
 * Draws a question with two buttons and keeps the keyboard inside it until one is chosen.
 * Discarding is reported through `onDiscard`, while the other button and Escape both lead to
 * `onKeep`. The component holds no answer itself, so the parent must remove it in either callback.
 */
import { type KeyboardEvent, useRef } from 'react';
import { useReturnFocus } from '../renderer/foundation/controls/useReturnFocus';
import { translator } from '../renderer/foundation/text/translator';
import styles from './RecordingBar.module.css';

interface DiscardQuestionProps {
  onDiscard: () => void;
  onKeep: () => void;
}

/**
 * Asks whether to discard the recording. The question replaces the bar, because the small window has no room for a
 * dialog.
 */
export function DiscardQuestion({ onDiscard, onKeep }: DiscardQuestionProps) {
  useReturnFocus();
  const question = useRef<HTMLDivElement>(null);
  const text = (key: string) => translator.__(key);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Escape') onKeep();
    if (event.key !== 'Tab') return;
    const buttons = [...(question.current?.querySelectorAll('button') ?? [])];
    // This is -1 if neither button has the focus. Tab then goes to the first button.
    const at = buttons.indexOf(document.activeElement as HTMLButtonElement);
    event.preventDefault();
    // Wraps around at both ends. From the second of two buttons, Tab gives (1 + 1) % 2 = 0. From
    // the first, Shift+Tab gives -1, which `at` reads as the last button.
    buttons.at((at + (event.shiftKey ? -1 : 1)) % buttons.length)?.focus();
  };

  return (
    <div
      ref={question}
      className={styles.question}
      role="alertdialog"
      aria-modal="true"
      aria-label={text('recording_bar_discard_title')}
      onKeyDown={onKeyDown}
    >
      <span className={styles.message}>{text('recording_bar_discard_question')}</span>
      <button
        type="button"
        className={styles.danger}
        title={text('recording_bar_discard_recording')}
        aria-label={text('recording_bar_discard_recording')}
        onClick={onDiscard}
      >
        {text('recording_bar_discard')}
      </button>
      {/* biome-ignore lint/a11y/noAutofocus: Enter must select the safe option */}
      <button type="button" autoFocus title={text('recording_bar_keep')} onClick={onKeep}>
        {text('recording_bar_keep')}
      </button>
    </div>
  );
}
