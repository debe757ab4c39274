import { type FocusEvent, type KeyboardEvent, type RefObject, useRef, useState } from 'react';
import { useFirstByEnter } from '../../foundation/searching/useFirstByEnter';
import { focusChat, listedRows } from '../rows/listedChats';

interface ListFocusOptions {
  list: RefObject<HTMLElement | null>;
  searchInput: RefObject<HTMLInputElement | null>;
  selectedId: string;
  onChoose: (chatId: string) => void;
  query: string;
  /** True when the first search result for `query` can no longer change, so that Enter opens the right chat. */
  isFirstKnown: boolean;
}

/** An element that the arrow keys can reach: a chat, given by its ID, or a search result from outside the chat list. */
type Stop = string | HTMLElement;

const FOUND_ROW = '[data-search-row]:enabled';

/**
 * Handles the keyboard focus in the chat list. The whole list is one stop for Tab. The arrow keys move between its
 * rows, and from the first row to the search box.
 */
export function useListFocus(options: ListFocusOptions) {
  const { list, searchInput, selectedId, onChoose, query, isFirstKnown } = options;
  const [isInside, setInside] = useState(false);
  const isPointer = useRef(false);
  const last = useRef<Stop>('');
  const stops = (): Stop[] => (list.current ? listedRows(list.current, FOUND_ROW) : []);
  const stopOf = (target: EventTarget): Stop | null =>
    (target as Element).closest<HTMLElement>('[data-chat-id]')?.dataset.chatId ??
    (target as Element).closest<HTMLElement>(FOUND_ROW);
  const goTo = (stop: Stop | undefined) => {
    if (typeof stop === 'object') stop.focus();
    else if (list.current && stop) focusChat(list.current, stop);
  };

  /** Focuses the row that had the focus last, or else the open chat, or else the first row. */
  const enter = () => {
    const all = stops();
    goTo([last.current, selectedId].find((stop) => all.includes(stop)) ?? all[0]);
  };
  const onFocus = ({ target, currentTarget }: FocusEvent) => {
    setInside(true);
    last.current = stopOf(target) ?? last.current;
    const isEdge = target === currentTarget || target === currentTarget.lastElementChild;
    if (isEdge && !isPointer.current) enter();
  };
  const onBlur = ({ relatedTarget, currentTarget }: FocusEvent) => {
    if (!currentTarget.contains(relatedTarget)) setInside(false);
  };
  const onPointerDown = () => {
    isPointer.current = true;
    setTimeout(() => {
      isPointer.current = false;
    });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, target, altKey, ctrlKey, metaKey, shiftKey } = event;
    const stop = stopOf(target);
    if (!stop || altKey || ctrlKey || metaKey || shiftKey) return;
    const all = stops();
    const at = all.indexOf(stop);
    const ways: Record<string, () => void> = {
      ArrowUp: () => (at > 0 ? goTo(all[at - 1]) : searchInput.current?.focus()),
      ArrowDown: () => goTo(all[at + 1]),
      Home: () => goTo(all[0]),
      End: () => goTo(all.at(-1)),
      ...(searchInput.current?.value.trim() && { Escape: () => searchInput.current?.focus() }),
    };
    if (!Object.hasOwn(ways, key)) return;
    event.preventDefault();
    ways[key]?.();
  };

  const { onEnter } = useFirstByEnter({
    query,
    leadsAway: true,
    isUpToDate: isFirstKnown,
    take() {
      const [first] = stops();
      // If the user has left the search box while the results were loading, nothing is opened.
      if (!first || document.activeElement !== searchInput.current) return false;
      if (typeof first === 'object') first.click();
      else onChoose(first);
      return true;
    },
  });
  const onSearchKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing || event.altKey) return;
    if (event.key === 'ArrowDown') goTo(stops()[0]);
    else if (event.key === 'Enter') onEnter();
    else return;
    event.preventDefault();
  };

  return {
    listProps: { tabIndex: isInside ? -1 : 0, onFocus, onBlur, onPointerDown, onKeyDown },
    onSearchKeyDown,
  };
}
