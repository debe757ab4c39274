import { Search, X } from 'lucide-react';
import type { KeyboardEvent, MouseEvent, RefObject } from 'react';
import { translator } from '../text/translator';
import controls from './controls.module.css';
import { Icon } from './Icon';
import styles from './SearchField.module.css';
import { Spinner } from './Spinner';

/**
 * For the box around an input and its icon. A click on the icon or at the edge of the box focuses the input. Otherwise,
 * the next letters would go to the message field of the open chat.
 */
export const focusInputOnClick = {
  onMouseDown(event: MouseEvent) {
    if ((event.target as Element).closest('input, button, select')) return;
    event.preventDefault();
    event.currentTarget.querySelector('input')?.focus();
  },
};

interface SearchFieldProps {
  inputRef?: RefObject<HTMLInputElement | null>;
  value: string;
  placeholder: string;
  /** Describes what is searched, if the placeholder isn't enough. */
  label?: string;
  /** True to show a spinner instead of the icon, while the results are loading. */
  isBusy?: boolean;
  /** True to give the field the focus when its dialog opens. */
  takesFocus?: boolean;
  isReadOnly?: boolean;
  /** The shortcut that focuses the field, for screen readers. */
  keyShortcuts?: string;
  onChange: (text: string) => void;
  /** Called on Escape, or when the user clicks the X. Must empty the field. */
  onClear: () => void;
  /** Called on Escape instead of `onClear`, even if the field is empty. */
  onEscape?: () => void;
  onFocus?: () => void;
  onKeyDown?: (event: KeyboardEvent) => void;
}

export function SearchField(props: SearchFieldProps) {
  const { inputRef, value, placeholder, label = placeholder, isBusy = false, onChange, onClear, onKeyDown } = props;
  const { takesFocus = false, isReadOnly = false, keyShortcuts, onFocus, onEscape = value && onClear } = props;
  return (
    <div className={styles.box} {...focusInputOnClick}>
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
            // Prevents Escape from also closing the surrounding dialog.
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
          onClick={({ currentTarget }) => {
            // This button disappears, and the user may want to type another search.
            currentTarget.parentElement?.querySelector('input')?.focus();
            onClear();
          }}
        >
          <Icon icon={X} size={14} />
        </button>
      )}
    </div>
  );
}
