import { type CSSProperties, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { MENTION_POPUP_ID } from '../input/mentionPopupOwner';
import { useActiveRow } from '../input/useActiveRow';
import { MentionSuggestionItem } from './MentionSuggestionItem';
import styles from './MentionSuggestionsPopup.module.css';
import type { MentionSuggestion } from './toMentionSuggestions';

const TITLE_BAR_HEIGHT = 40;
const ABOVE_CARET = 4;
const BELOW_CARET = 24;
const INDENT = 20;

interface Place {
  left: number;
  top: number;
  isVisible: boolean;
}

/**
 * Places the popup above the caret if there is room, otherwise below. Null when it would be beyond the left or top edge
 * of the window.
 */
function placeAt(caret: { top: number; left: number }, { offsetHeight, offsetWidth }: HTMLElement): Place | null {
  const titleBar = document.getElementById('titleBarContainer')?.offsetHeight ?? TITLE_BAR_HEIGHT;
  const above = caret.top - offsetHeight - ABOVE_CARET;
  const top = above - titleBar > 0 ? above : caret.top + BELOW_CARET;
  const isTooFar = offsetWidth + caret.left > innerWidth;
  const left = isTooFar ? innerWidth - offsetWidth - INDENT : caret.left - INDENT;
  return top > 0 && left > 0 ? { top, left, isVisible: true } : null;
}

const rowIdOf = (row: MentionSuggestion | undefined) => `${MENTION_POPUP_ID}-${row?.id}`;

const hidden: Place = { left: 0, top: 0, isVisible: false };

/** The popup that suggests users, groups and channels. One popup serves all inputs. */
export function MentionSuggestionsPopup() {
  const { isShowSuggestions, styles: caret } = useSelector((state: RootState) => state.mentionsSuggestions);
  const suggestions = useSelector((state: RootState) => state.mentionsSuggestions.suggestions) as MentionSuggestion[];
  // The people store changes often, so the popup reads it only while it has suggestions.
  const peopleById = useSelector((state: RootState) =>
    state.mentionsSuggestions.suggestions.length > 0 ? state.peopleData.peopleById : null,
  );
  const box = useRef<HTMLDivElement>(null);
  const [cursor, setCursor] = useState(0);
  const [place, setPlace] = useState(hidden);
  const isOpen = isShowSuggestions && suggestions.length > 0;
  useActiveRow(isOpen ? rowIdOf(suggestions[cursor]) : null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the popup moves for new suggestions, but not when only the caret moves
  useLayoutEffect(() => {
    setCursor(0);
    if (suggestions.length === 0) {
      setPlace(hidden);
      return;
    }
    const [top, left] = [caret.top, caret.left].map((side) => Number.parseFloat(String(side)));
    const found = box.current && placeAt({ top: top as number, left: left as number }, box.current);
    if (!found) return;
    setPlace(found);
    box.current?.scrollTo(0, 0);
  }, [suggestions]);

  useEffect(() => {
    if (!isOpen) return;
    const move = ({ key }: KeyboardEvent) => {
      if (key === 'ArrowDown') setCursor((at) => Math.min(at + 1, suggestions.length - 1));
      if (key === 'ArrowUp') setCursor((at) => Math.max(at - 1, 0));
    };
    window.addEventListener('keydown', move);
    return () => window.removeEventListener('keydown', move);
  }, [isOpen, suggestions]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when another row is active, which is looked up in the DOM
  useEffect(() => {
    if (cursor > 0) box.current?.querySelector('.active')?.scrollIntoView?.({ block: 'nearest', behavior: 'smooth' });
  }, [cursor, suggestions.length]);

  const position = {
    '--mention-left': `${place.left}px`,
    '--mention-top': `${place.top}px`,
    '--mention-visibility': isOpen && place.isVisible ? 'visible' : 'hidden',
  } as CSSProperties;
  return (
    <div
      ref={box}
      id={MENTION_POPUP_ID}
      className={`mentions-suggestions ${isOpen ? 'is-open' : ''} ${styles.popup}`}
      role="listbox"
      aria-label={translator.__('chat_mention_suggestions')}
      style={position}
      // Keeps keyboard focus in the input. A listener of the input inserts the clicked row.
      onMouseDown={(event) => event.preventDefault()}
    >
      {suggestions.map((suggestion, index) => (
        <MentionSuggestionItem
          key={suggestion.id}
          elementId={rowIdOf(suggestion)}
          suggestion={suggestion}
          person={suggestion.kind ? undefined : peopleById?.get(suggestion.id)}
          isActive={index === cursor}
          onHover={() => setCursor(index)}
        />
      ))}
    </div>
  );
}
