import { type RefObject, type UIEvent, useLayoutEffect, useRef } from 'react';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { revealChat } from '../rows/listedChats';

interface ListPlaceOptions {
  list: RefObject<HTMLElement | null>;
  /** The text for which the list shows results. */
  search: string;
  isOnlyUnread: boolean;
  selectedId: string;
  /** False when the selected chat has no row, for example right after it was created. */
  isListed: boolean;
}

/** Scroll position of the list in pixels, and the open chat to which it has scrolled. */
const atTop = { top: 0, shownId: '' };
const places = { all: { ...atTop }, unread: { ...atTop } };
atSessionEnd(() => {
  for (const place of Object.values(places)) Object.assign(place, atTop);
});

/** Makes the list scroll to the open chat again when the user selects it once more. */
export const forgetShownChat = (): void => {
  for (const place of Object.values(places)) place.shownId = '';
};

/**
 * Restores the scroll position of the list after a search, a filter or another app, and scrolls to each newly opened
 * chat. Returns the handler for scroll events.
 */
export function useListPlace({ list, search, isOnlyUnread, selectedId, isListed }: ListPlaceOptions) {
  const place = isOnlyUnread ? places.unread : places.all;
  const isSearching = search !== '';
  const top = useRef(0);

  useLayoutEffect(() => {
    // The filter for unread chats always starts at the top.
    if (place === places.all) Object.assign(places.unread, atTop);
    const wanted = search ? 0 : place.top;
    // Compares with the stored position, because reading `scrollTop` would force a layout.
    if (!list.current || wanted === top.current) return;
    list.current.scrollTop = wanted;
    // Renders the rows at the new position now. The browser's own event comes later, after an empty list was visible.
    list.current.dispatchEvent(new Event('scroll'));
  }, [list, search, place]);

  // Scrolls only once for each opened chat, so that the list doesn't jump while the user scrolls or ends a search.
  useLayoutEffect(() => {
    if (!isListed) place.shownId = '';
    if (!list.current || isSearching || !isListed || place.shownId === selectedId) return;
    place.shownId = selectedId;
    revealChat(list.current, selectedId);
  }, [list, selectedId, isListed, isSearching, place]);

  return ({ currentTarget }: UIEvent) => {
    top.current = currentTarget.scrollTop;
    if (!isSearching) place.top = top.current;
  };
}
