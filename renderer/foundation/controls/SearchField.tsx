import { Search, X } from 'lucide-react';
import type { KeyboardEvent, RefObject } from 'react';
import { translator } from '../text/translator';
import controls from './controls.module.css';
import { Icon } from './Icon';
import styles from './SearchField.module.css';
import { Spinner } from './Spinner';

interface SearchFieldProps {
  inputRef?: RefObject<HTMLInputElement | null>;
  value: string;
  placeholder: string;
  /** What is searched, where the placeholder doesn't say all of it. */
  label?: string;
  /** Shows in place of the glyph that a search runs. */
  isBusy?: boolean;
  /** In a dialog: has the focus when that opens. */
  takesFocus?: boolean;
  isReadOnly?: boolean;
  /** The keys that lead to the field, for screen readers. */
  keyShortcuts?: string;
  onChange: (text: string) => void;
  /** Empties the field, which keeps the focus; Escape does it too. */
  onClear: () => void;
  /** Where Escape does something else, also while the field is empty. */
  onEscape?: () => void;
  onFocus?: () => void;
  onKeyDown?: (event: KeyboardEvent) => void;
}

/** The field above a list that finds something in it. */
export function SearchField(props: SearchFieldProps) {
  const { inputRef, value, placeholder, label = placeholder, isBusy = false, onChange, onClear, onKeyDown } = props;
  const { takesFocus = false, isReadOnly = false, keyShortcuts, onFocus, onEscape = value && onClear } = props;
  return (
    <div className={styles.box}>
      {isBusy ? <Spinner size={16} /> : <Icon icon={Search} size={16} />}
      <input
        ref={inputRef}
        type="text"
        dir="auto"
        autoComplete="off"
        spellCheck={false}
        placeholder={placeholder}
        aria-label={label}
        readOnly={isReadOnly}
        aria-keyshortcuts={keyShortcuts}
        title={label}
        data-autofocus={takesFocus || undefined}
        value={value}
        onFocus={onFocus}
        onChange={({ currentTarget }) => onChange(currentTarget.value)}
        onKeyDown={(event) => {
          if (event.key === 'Escape' && onEscape) {
            // Escape clears the field, and closes nothing around it.
            event.preventDefault();
            onEscape();
          } else onKeyDown?.(event);
        }}
      />
      {value && !isReadOnly && (
        <button
          type="button"
          className={`${controls.iconButton} ${controls.small}`}
          title={translator.__('chat_clear_search')}
          onClick={onClear}
        >
          <Icon icon={X} size={14} />
        </button>
      )}
    </div>
  );
}
