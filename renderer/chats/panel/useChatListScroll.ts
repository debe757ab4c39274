import { type RefObject, type UIEvent, useLayoutEffect, useRef } from 'react';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { revealChat } from '../rows/listedChats';

interface ChatListScrollOptions {
  list: RefObject<HTMLElement | null>;
  /** The search text. Empty when the user isn't searching. */
  search: string;
  isOnlyUnread: boolean;
  selectedId: string;
  /** False when the list doesn't contain the selected chat, for example right after the chat was created. */
  isListed: boolean;
  /** False while the opened chat may still move, for example to the top. The list then waits before it scrolls. */
  isSettled: boolean;
}

/** Scroll position of the list in pixels, and the open chat to which the list has already scrolled. */
const atTop = { top: 0, shownId: '' };
const places = { all: { ...atTop }, unread: { ...atTop } };
atSessionEnd(() => {
  for (const place of Object.values(places)) Object.assign(place, atTop);
});

/** Makes the list scroll to the chat that is chosen next, even if this chat is already open. */
export const forgetShownChat = (): void => {
  for (const place of Object.values(places)) place.shownId = '';
};

/**
 * Scrolls the chat list to each newly opened chat. Restores the scroll position after a search, or when the list is
 * shown again. Returns the handler for scroll events.
 */
export function useChatListScroll(options: ChatListScrollOptions) {
  const { list, search, isOnlyUnread, selectedId, isListed, isSettled } = options;
  const place = isOnlyUnread ? places.unread : places.all;
  const isSearching = search !== '';
  const top = useRef(0);

  useLayoutEffect(() => {
    // When the user switches to the list of unread chats, it always starts at the top.
    if (place === places.all) Object.assign(places.unread, atTop);
    const wanted = search ? 0 : place.top;
    // Uses the stored scroll position, because reading `scrollTop` is slow.
    if (!list.current || wanted === top.current) return;
    list.current.scrollTop = wanted;
    // Renders the rows at the new position now. The browser's own scroll event comes later, so the list would be empty
    // for a moment.
    list.current.dispatchEvent(new Event('scroll'));
  }, [list, search, place]);

  // Scrolls only once for each opened chat, so that the list doesn't jump while the user scrolls or ends a search.
  useLayoutEffect(() => {
    if (!isListed) place.shownId = '';
    if (!list.current || isSearching || !isListed || !isSettled || place.shownId === selectedId) return;
    place.shownId = selectedId;
    revealChat(list.current, selectedId);
  }, [list, selectedId, isListed, isSettled, isSearching, place]);

  return ({ currentTarget }: UIEvent) => {
    top.current = currentTarget.scrollTop;
    if (!isSearching) place.top = top.current;
  };
}
