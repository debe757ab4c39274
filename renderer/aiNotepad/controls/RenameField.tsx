import { type KeyboardEvent, useEffect, useRef } from 'react';
import styles from './RenameField.module.css';

interface RenameFieldProps {
  value: string;
  label: string;
  maxLength: number;
  /** Its look, elsewhere than in a row. */
  className?: string;
  /** The new name, or null when the old one stays. `byKey`: the focus has to go somewhere; Escape has kept nothing. */
  onEnd: (name: string | null, byKey: boolean, isKept: boolean) => void;
}

/** Where a name is changed in its own place. Enter and leaving the field keep what is typed, Escape the old name. */
export function RenameField({ value, label, maxLength, className = styles.inRow, onEnd }: RenameFieldProps) {
  const input = useRef<HTMLInputElement>(null);
  const hasEnded = useRef(false);
  useEffect(() => {
    input.current?.focus();
    input.current?.select();
  }, []);

  function end(isKept: boolean, byKey: boolean): void {
    // The field goes after a key, and loses the focus by that.
    if (hasEnded.current) return;
    hasEnded.current = true;
    const typed = input.current?.value.trim() ?? '';
    onEnd(isKept && typed && typed !== value.trim() ? typed : null, byKey, isKept);
  }

  function onKeyDown(event: KeyboardEvent): void {
    // Nothing around the field takes its keys for its own.
    event.stopPropagation();
    const isEnd = event.key === 'Enter' || event.key === 'Escape';
    // An input method ends a word by the same keys.
    if (!isEnd || event.nativeEvent.isComposing) return;
    event.preventDefault();
    end(event.key === 'Enter', true);
  }

  return (
    <input
      ref={input}
      className={className}
      dir="auto"
      autoComplete="off"
      defaultValue={value}
      maxLength={maxLength}
      aria-label={label}
      // A dialog around the field listens before the field does.
      data-mantine-stop-propagation
      onKeyDown={onKeyDown}
      onBlur={() => end(true, false)}
      onClick={(event) => event.stopPropagation()}
    />
  );
}
