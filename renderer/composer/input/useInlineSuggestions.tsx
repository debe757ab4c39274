import { type ReactNode, type RefObject, useRef, useState } from 'react';
import { recordViewChange } from '../../foundation/inputGuard/viewChanges';
import { caretScreenPoint, type ScreenPoint, SuggestionList, type SuggestionRow } from '../emoji/SuggestionList';

/** Provides suggestions for the word at the caret, for example emoji. */
export interface SuggestionSource<Item> {
  /** Prefix of the list's CSS class and test IDs. */
  name: string;
  /** Translation key of the list's name. */
  label: string;
  search: (input: HTMLElement) => Item[];
  choose: (input: HTMLElement, item: Item) => void;
  toRow: (item: Item) => SuggestionRow;
  /**
   * True when the user has already typed the whole suggestion, for example a command. Enter then sends the message
   * instead of choosing the suggestion.
   */
  isWritten?: (input: HTMLElement, item: Item) => boolean;
}

/** Functions with which an input controls a suggestion list. */
export interface InlineSuggestions {
  /** Called after each change of the text. */
  readInput: (event: { isComposing: boolean }) => void;
  /** True when the list has handled the key. */
  takeKey: (event: KeyboardEvent) => boolean;
  close: () => void;
}

interface OpenList<Item> {
  items: Item[];
  cursor: number;
  caret: ScreenPoint;
}

export function useInlineSuggestions<Item>(
  source: SuggestionSource<Item>,
  element: RefObject<HTMLElement | null>,
): [suggestions: InlineSuggestions, list: ReactNode] {
  const [shown, setShown] = useState<OpenList<Item> | null>(null);
  // The list is also stored in a ref, because the user may press a key before React has rendered the new state.
  const open = useRef<OpenList<Item> | null>(null);
  const show = (list: OpenList<Item> | null) => {
    open.current = list;
    setShown(list);
  };

  const choose = (index: number) => {
    const item = open.current?.items[index];
    show(null);
    // A double Enter must only choose the suggestion, and not send the message too.
    recordViewChange();
    if (element.current && item !== undefined) source.choose(element.current, item);
  };
  const moveTo = (cursor: number) => open.current && show({ ...open.current, cursor });

  const takeKey = (event: KeyboardEvent): boolean => {
    const { current: list } = open;
    if (!list || !element.current || event.altKey || event.ctrlKey || event.metaKey) return false;
    const { items, cursor } = list;
    if (event.key === 'ArrowLeft' || event.key === 'ArrowRight') {
      show(null);
      return false;
    }
    if (event.key === 'ArrowDown') moveTo((cursor + 1) % items.length);
    else if (event.key === 'ArrowUp') moveTo((cursor + items.length - 1) % items.length);
    else if (event.key === 'Escape') show(null);
    else if ((event.key === 'Enter' || event.key === 'Tab') && !event.shiftKey) {
      const item = items[cursor] as Item;
      if (event.key === 'Enter' && source.isWritten?.(element.current, item)) {
        show(null);
        return false;
      }
      choose(cursor);
    } else return false;
    event.preventDefault();
    return true;
  };

  const readInput = ({ isComposing }: { isComposing: boolean }) => {
    const items = isComposing || !element.current ? [] : source.search(element.current);
    if (items.length > 0) show({ items, cursor: 0, caret: caretScreenPoint(element.current as HTMLElement) });
    else if (open.current) show(null);
  };

  const list = shown && (
    <SuggestionList
      name={source.name}
      label={source.label}
      rows={shown.items.map(source.toRow)}
      cursor={shown.cursor}
      caret={shown.caret}
      onHover={moveTo}
      onChoose={choose}
    />
  );
  return [{ readInput, takeKey, close: () => open.current && show(null) }, list];
}
