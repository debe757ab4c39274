import { type RefObject, type UIEvent, useLayoutEffect, useRef } from 'react';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { revealChat } from '../rows/listedChats';

interface ListPlaceOptions {
  list: RefObject<HTMLElement | null>;
  /** What the list shows the finds of. */
  search: string;
  isOnlyUnread: boolean;
  selectedId: string;
  /** A chat that has just been made gets its row a little later. */
  isListed: boolean;
}

/** How far the list is scrolled, and which open chat it has shown. */
const atTop = { top: 0, shownId: '' };
const places = { all: { ...atTop }, unread: { ...atTop } };
atSessionEnd(() => {
  for (const place of Object.values(places)) Object.assign(place, atTop);
});

/** For a chat that is chosen once more while it is open: the list shows its row again. */
export const forgetShownChat = (): void => {
  for (const place of Object.values(places)) place.shownId = '';
};

/**
 * After a search, the filter or another app the list stands where the person left it. However a chat was opened, the list
 * shows its row. Gives what is to hear of the list's scrolling.
 */
export function useListPlace({ list, search, isOnlyUnread, selectedId, isListed }: ListPlaceOptions) {
  const place = isOnlyUnread ? places.unread : places.all;
  const isSearching = search !== '';
  const top = useRef(0);

  useLayoutEffect(() => {
    // The filter shows what is new, each time from the top.
    if (place === places.all) Object.assign(places.unread, atTop);
    const wanted = search ? 0 : place.top;
    // Asking the list where it stands would have it laid out before its time.
    if (!list.current || wanted === top.current) return;
    list.current.scrollTop = wanted;
    // The rows there are drawn at once: the browser would tell them after somebody has seen none.
    list.current.dispatchEvent(new Event('scroll'));
  }, [list, search, place]);

  // Once for each opening: who scrolls on, or gives up a search, must not see a jump.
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
