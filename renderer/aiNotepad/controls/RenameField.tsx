import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import styles from './RenameField.module.css';

interface RenameFieldProps {
  value: string;
  label: string;
  maxLength: number;
  /** Replaces the default style, which is made for a row of a list. */
  className?: string;
  /** `name` is null when it hasn't changed. `byKey` is true after Enter or Escape. `isKept` is false after Escape. */
  onEnd: (name: string | null, byKey: boolean, isKept: boolean) => void;
}

/**
 * Field for renaming in place. Enter, leaving the field and closing the window keep the new name, Escape keeps the old
 * one.
 */
export function RenameField({ value, label, maxLength, className = styles.inRow, onEnd }: RenameFieldProps) {
  const input = useRef<HTMLInputElement>(null);
  const hasEnded = useRef(false);
  /** If a colleague changes the name meanwhile, a user who has typed nothing must not change it back. */
  const [before] = useState(value);
  useEffect(() => {
    input.current?.focus();
    input.current?.select();
  }, []);

  function end(isKept: boolean, byKey: boolean): void {
    // Runs only once. After Enter or Escape, the field is removed, which fires `blur` as well.
    if (hasEnded.current) return;
    hasEnded.current = true;
    const typed = input.current?.value.trim() ?? '';
    onEnd(isKept && typed && typed !== before.trim() ? typed : null, byKey, isKept);
  }

  useEffect(() => {
    // Closing the window doesn't fire `blur`, so the new name would be lost.
    const save = () => end(true, false);
    addEventListener('pagehide', save);
    return () => removeEventListener('pagehide', save);
  });

  function onKeyDown(event: KeyboardEvent): void {
    // Keeps surrounding elements from handling the keys that are typed here.
    event.stopPropagation();
    const isEnd = event.key === 'Enter' || event.key === 'Escape';
    // While a word is being composed, for example in Japanese, Enter and Escape only confirm or cancel the word.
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
      defaultValue={before}
      maxLength={maxLength}
      aria-label={label}
      // A dialog around the field would otherwise handle Escape first.
      data-mantine-stop-propagation
      onKeyDown={onKeyDown}
      onBlur={() => end(true, false)}
      onClick={(event) => event.stopPropagation()}
    />
  );
}
