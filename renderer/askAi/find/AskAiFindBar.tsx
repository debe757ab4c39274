/*
 * Draws a bar with a text field, the number of matches and buttons to step through them or close
 * the bar. It neither searches nor keeps state: the query, the count and the selected match come
 * in as props, and typing, keys and clicks go out through callbacks. Enter, Shift+Enter and Escape
 * in the field do the same as the three buttons, so both ways have to be changed together.
 */
import { ChevronDown, ChevronUp, type LucideIcon, Search, X } from 'lucide-react';
import { type KeyboardEvent, type RefObject, useId } from 'react';
import { translateKeyNames } from '../../../common/keyNames';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './AskAiFindBar.module.css';

interface AskAiFindBarProps {
  query: string;
  count: number;
  /** Number of the selected match, starting at 1. 0 when there are no matches. */
  current: number;
  inputRef: RefObject<HTMLInputElement | null>;
  onQueryChange: (query: string) => void;
  /**
   * 1 moves to the next match, -1 to the previous one. The bar reports only the direction, so what
   * follows the last match is decided by the caller.
   */
  onMove: (step: 1 | -1) => void;
  onClose: () => void;
}

interface FindButtonProps {
  icon: LucideIcon;
  label: string;
  /**
   * Only shown in the tooltip. The key itself is handled by onKeyDown of the text field, so
   * changing this text doesn't change the key.
   */
  shortcut: string;
  disabled?: boolean;
  onClick: () => void;
}

/**
 * The label is a translation key. The button shows just an icon, so the translated text is also
 * its name for screen readers.
 */
function FindButton({ icon, label, shortcut, disabled, onClick }: FindButtonProps) {
  const text = translator.__(label);
  return (
    <button
      type="button"
      className={`${controls.iconButton} ${controls.small}`}
      aria-label={text}
      title={`${text} (${translateKeyNames(shortcut)})`}
      disabled={disabled}
      onClick={onClick}
    >
      <Icon icon={icon} size={16} />
    </button>
  );
}

/**
 * A blank query gives an empty text, so that the bar doesn't report missing matches before the
 * user has typed anything. With current 2 and count 5, the template is filled with 2 and 5.
 */
function countText({ query, count, current }: AskAiFindBarProps): string {
  if (!query.trim()) return '';
  return count > 0 ? fillTemplate('ask_ai_find_count', { current, total: count }) : translator.__('ask_ai_find_none');
}

export function AskAiFindBar(props: AskAiFindBarProps) {
  const { query, count, inputRef, onQueryChange, onMove, onClose } = props;
  const noteId = useId();
  const label = translator.__('ask_ai_find');

  function onKeyDown(event: KeyboardEvent): void {
    // While a character is being composed, for example in Japanese, the keys belong to the input method.
    if (event.nativeEvent.isComposing) event.stopPropagation();
    else if (event.key === 'Enter') {
      // Enter is consumed even when there is nothing to move to, so it can't trigger the browser's
      // default action, such as submitting a form. The check of count matches the disabled
      // buttons.
      event.preventDefault();
      if (count > 0) onMove(event.shiftKey ? -1 : 1);
    } else if (event.key === 'Escape') {
      event.preventDefault();
      // Escape should close only this bar. Without this, handlers of surrounding components would
      // receive the key too.
      event.stopPropagation();
      onClose();
    }
  }

  return (
    <search className={styles.bar} aria-label={label}>
      <div className={styles.line}>
        <Icon icon={Search} size={16} />
        <input
          ref={inputRef}
          type="text"
          dir="auto"
          autoComplete="off"
          spellCheck={false}
          placeholder={label}
          aria-label={label}
          aria-describedby={noteId}
          value={query}
          onChange={({ currentTarget }) => onQueryChange(currentTarget.value)}
          onKeyDown={onKeyDown}
        />
        <span className={styles.count} aria-live="polite" aria-atomic>
          {countText(props)}
        </span>
        <FindButton
          icon={ChevronUp}
          label="ask_ai_find_previous"
          shortcut="Shift+Enter"
          disabled={count === 0}
          onClick={() => onMove(-1)}
        />
        <FindButton
          icon={ChevronDown}
          label="ask_ai_find_next"
          shortcut="Enter"
          disabled={count === 0}
          onClick={() => onMove(1)}
        />
        <FindButton icon={X} label="ask_ai_find_close" shortcut="Esc" onClick={onClose} />
      </div>
      <small id={noteId}>{translator.__('ask_ai_find_scope')}</small>
    </search>
  );
}
