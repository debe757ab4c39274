/*
 * Draws the microphone button through which a composer takes dictated text, or nothing while
 * dictation isn't available. The state lives in `useComposerDictation`, which gets `onText` and
 * `stopKey`; the button receives that state as a whole.
 */
import { DictationMicButton } from '../../aiNotepad/dictation/DictationMicButton';
import { useComposerDictation } from '../../aiNotepad/dictation/useComposerDictation';
import controls from '../../foundation/controls/controls.module.css';
import styles from './ComposerToolbar.module.css';

interface ComposerDictationButtonProps {
  onText: (text: string) => void;
  disabled: boolean;
  /** Identifies the message that is being written. Dictation stops when this value changes. */
  stopKey: string;
  testId: string;
}

export function ComposerDictationButton({ onText, disabled, stopKey, testId }: ComposerDictationButtonProps) {
  const dictation = useComposerDictation({ onText, disabled, stopKey });
  // Must stay below the hook, because React needs the same hooks at each render.
  if (!dictation.available) return null;
  return (
    <span className={styles.dictation} data-testid="sendbar-dictation">
      <DictationMicButton
        dictation={dictation}
        disabled={disabled}
        compact
        className={controls.iconButton}
        testId={testId}
      />
    </span>
  );
}
