import { type FocusEvent, type KeyboardEvent, type RefObject, useRef, useState } from 'react';
import { focusChat, listedChatIds } from '../rows/listedChats';

interface ListFocusOptions {
  list: RefObject<HTMLElement | null>;
  searchInput: RefObject<HTMLInputElement | null>;
  selectedId: string;
  onChoose: (chatId: string) => void;
}

/**
 * Makes the whole chat list one stop in the Tab order. Within it the arrow keys, Home and End go from row to row; the way
 * up from the first one leads to the search box, and from there down into the list again.
 */
export function useListFocus({ list, searchInput, selectedId, onChoose }: ListFocusOptions) {
  const [isInside, setInside] = useState(false);
  const isPointer = useRef(false);
  const lastId = useRef('');
  const ids = () => (list.current ? listedChatIds(list.current) : []);
  const goTo = (chatId: string | undefined) => {
    if (list.current && chatId) focusChat(list.current, chatId);
  };

  /** Back to where the person was, else to the open chat, else to the top. */
  const enter = () => {
    const listed = ids();
    goTo([lastId.current, selectedId].find((id) => listed.includes(id)) ?? listed[0]);
  };
  const onFocus = ({ target, currentTarget }: FocusEvent) => {
    setInside(true);
    lastId.current = target.closest<HTMLElement>('[data-chat-id]')?.dataset.chatId ?? lastId.current;
    if (target === currentTarget && !isPointer.current) enter();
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
    const row = (target as Element).closest<HTMLElement>('[data-chat-id]');
    if (!row || altKey || ctrlKey || metaKey || shiftKey) return;
    const listed = ids();
    const at = listed.indexOf(row.dataset.chatId ?? '');
    const ways: Record<string, () => void> = {
      ArrowUp: () => (at > 0 ? goTo(listed[at - 1]) : searchInput.current?.focus()),
      ArrowDown: () => goTo(listed[at + 1]),
      Home: () => goTo(listed[0]),
      End: () => goTo(listed.at(-1)),
    };
    if (!Object.hasOwn(ways, key)) return;
    event.preventDefault();
    ways[key]?.();
  };

  /** For the search box. */
  const onSearchKeyDown = (event: KeyboardEvent) => {
    const [first] = ids();
    if (!first || event.nativeEvent.isComposing || event.altKey) return;
    const isSearching = Boolean(searchInput.current?.value.trim());
    if (event.key === 'ArrowDown') goTo(first);
    else if (event.key === 'Enter' && isSearching) onChoose(first);
    else return;
    event.preventDefault();
  };

  return {
    listProps: { tabIndex: isInside ? -1 : 0, onFocus, onBlur, onPointerDown, onKeyDown },
    onSearchKeyDown,
  };
}
