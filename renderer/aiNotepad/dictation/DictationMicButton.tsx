/*
 * Draws the microphone button of a text field from what `useComposerDictation` returns. Phase and
 * mode choose the hint, the pressed state, and whether a spinner or the microphone is shown. The
 * handlers in `buttonProps` are spread onto the button and do the work, so the component keeps no
 * state of its own.
 */
import { Mic } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import styles from './DictationMicButton.module.css';
import type { ComposerDictation } from './useComposerDictation';

interface DictationMicButtonProps {
  dictation: ComposerDictation;
  disabled?: boolean;
  /** Small version for the toolbar of a chat. */
  compact?: boolean;
  iconOnly?: boolean;
  className?: string;
  testId?: string;
}

/**
 * The phase decides first, and the mode counts only while dictation listens. So 'finishing' gives
 * the same hold hint as 'idle', although the button shows a spinner then.
 */
function hintKey({ phase, mode }: ComposerDictation): string {
  if (phase === 'preparing') return 'ai_notepad_dictation_preparing';
  if (phase !== 'listening') return 'dictation_hold_hint';
  return mode === 'toggle' ? 'dictation_listening_toggle' : 'dictation_listening_hold';
}

export function DictationMicButton(props: DictationMicButtonProps) {
  const { dictation, disabled = false, compact = false, iconOnly = false, className = '', testId } = props;
  const { available, phase, mode, buttonProps } = dictation;
  // `available` is false outside the desktop build, and the text field then gets no button at all.
  if (!available) return null;
  const hint = translator.__(hintKey(dictation));
  const isListening = phase === 'listening';
  const size = compact ? 18 : 16;
  return (
    <button
      type="button"
      id={testId}
      data-testid={testId}
      className={`${className} ${styles.mic}`}
      title={hint}
      aria-label={hint}
      aria-pressed={isListening && mode === 'toggle'}
      data-phase={phase}
      data-mode={mode}
      disabled={disabled}
      {...buttonProps}
      // Keeps the keyboard focus in the text field.
      onMouseDown={(event) => event.preventDefault()}
    >
      {phase === 'preparing' || phase === 'finishing' ? (
        <Spinner size={size} />
      ) : (
        <Icon icon={Mic} size={size} fill={isListening ? 'currentColor' : 'none'} />
      )}
      {!compact && !iconOnly && <span>{translator.__(isListening ? 'dictation_listening' : 'dictation_button')}</span>}
    </button>
  );
}
