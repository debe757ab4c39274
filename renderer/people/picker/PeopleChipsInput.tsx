import { X } from 'lucide-react';
import { type KeyboardEvent, type RefObject, useRef } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { isComposing } from '../../foundation/controls/isComposing';
import { translator } from '../../foundation/text/translator';
import { ChipField, type ChipKey, type PersonChip } from './ChipField';
import { isEmailEntry } from './isEmailEntry';
import styles from './PeoplePicker.module.css';

interface PeopleChipsInputProps {
  /** ID of the input element. */
  id?: string;
  inputRef?: RefObject<HTMLInputElement | null>;
  chips: readonly PersonChip[];
  query: string;
  placeholder?: string;
  disabled?: boolean;
  onQuery: (query: string) => void;
  onClear: () => void;
  onRemove: (key: ChipKey) => void;
  /** Called with an email address when the user presses Enter or Tab after typing it. */
  onEmail?: (address: string) => void;
  /** Called when the user presses Enter. For an email address, `onEmail` is called instead if it is given. */
  onEnter?: () => void;
}

/** A search field for people. It also shows the people who are already chosen. */
export function PeopleChipsInput(props: PeopleChipsInputProps) {
  const { id, chips, query, disabled = false, onQuery, onClear, onRemove, onEmail, onEnter } = props;
  const ownRef = useRef<HTMLInputElement>(null);
  const input = props.inputRef ?? ownRef;
  const placeholder = props.placeholder ?? translator.__('start_typing_person_name_email');
  const handleKey = (event: KeyboardEvent) => {
    if (isComposing(event.nativeEvent)) return;
    const ends = event.key === 'Enter' || (event.key === 'Tab' && !event.shiftKey);
    const isAddress = ends && onEmail !== undefined && isEmailEntry(query);
    // Enter must never submit the form. Tab moves to the next field, unless it has completed an email address.
    if (event.key === 'Enter' || isAddress) event.preventDefault();
    if (isAddress) onEmail(query.trim());
    else if (event.key === 'Enter') {
      onEnter?.();
      // Selects the text, so that the next name replaces it.
      input.current?.select();
    }
  };
  return (
    <ChipField chips={chips} disabled={disabled} onRemove={onRemove}>
      <input
        ref={input}
        id={id}
        // A dialog focuses this element when it opens.
        data-autofocus
        type="text"
        dir="auto"
        autoComplete="off"
        spellCheck={false}
        // Next to the chosen people, a long placeholder doesn't fit.
        placeholder={chips.length > 0 ? '' : placeholder}
        aria-label={placeholder}
        disabled={disabled}
        value={query}
        onChange={({ currentTarget }) => onQuery(currentTarget.value)}
        onKeyDown={handleKey}
      />
      {query && (
        <button
          type="button"
          className={styles.clear}
          title={translator.__('chat_clear_search')}
          aria-label={translator.__('chat_clear_search')}
          onClick={() => {
            onClear();
            input.current?.focus();
          }}
        >
          <Icon icon={X} size={14} />
        </button>
      )}
    </ChipField>
  );
}
