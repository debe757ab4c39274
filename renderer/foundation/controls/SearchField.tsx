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
  onChange: (text: string) => void;
  /** Empties the field, which keeps the focus; Escape does it too. */
  onClear: () => void;
  onKeyDown?: (event: KeyboardEvent) => void;
}

/** The field above a list that finds something in it. */
export function SearchField(props: SearchFieldProps) {
  const { inputRef, value, placeholder, label = placeholder, isBusy = false, onChange, onClear, onKeyDown } = props;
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
        title={label}
        value={value}
        onChange={({ currentTarget }) => onChange(currentTarget.value)}
        onKeyDown={(event) => {
          if (event.key === 'Escape' && value) {
            // It closes nothing around the field.
            event.preventDefault();
            onClear();
          } else onKeyDown?.(event);
        }}
      />
      {value && (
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
