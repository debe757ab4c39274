import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import type { ThreadMessage } from '../server/chatAdapters/records';

/** Pixels. If the user is this close to the end, the thread scrolls when a new reply arrives. */
const NEAR_END = 40;
const ABOVE_NEW_LINE = 48;
/**
 * Maximum number of loaded replies while the user is at the end of the thread. If there are more, the oldest replies
 * are unloaded, because each rendered reply makes rendering the next one slower.
 */
const MOST_REPLIES = 200;
/**
 * Matches the button of an open menu or reaction picker beside a reply, and elements on which the mouse button is
 * pressed, for example because the user is selecting text.
 */
const IN_USE = '[aria-haspopup][aria-expanded="true"], :active';

const isNearEnd = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement): boolean =>
  scrollHeight - scrollTop - clientHeight < NEAR_END;

/**
 * Keeps the visible replies in place when older replies are loaded. Scrolls to the user's own new replies, and while the
 * user is at the end, also to those of others. Calls `release` when there are so many replies that the oldest should be
 * unloaded, and `onLeaveAtEnd` when the thread disappears while it shows its end. Returns the handler for scroll events.
 */
export function useThreadScroll(
  box: RefObject<HTMLElement | null>,
  isReady: boolean,
  replies: readonly ThreadMessage[],
  release: () => void,
  onLeaveAtEnd: () => void,
): () => void {
  const isAtEnd = useRef(true);
  /**
   * True when the thread has grown while a menu was open or the mouse button was pressed. The thread then scrolls to its
   * end only afterwards, because the menu or the selected text would otherwise move away from the pointer.
   */
  const isBehind = useRef(false);
  const seen = useRef<{ count: number; first?: string; last?: string; height: number } | null>(null);
  /** The first visible row, and its distance from the upper edge of the box in pixels. */
  const held = useRef<{ row: HTMLElement; top: number } | null>(null);
  const hold = useCallback(() => {
    const { scrollTop = 0, firstElementChild } = box.current ?? {};
    const rows = [...(firstElementChild?.children ?? [])] as HTMLElement[];
    const row = rows.find(({ offsetTop, offsetHeight }) => offsetTop + offsetHeight > scrollTop);
    held.current = row ? { row, top: row.offsetTop - scrollTop } : null;
  }, [box]);
  const follow = () => {
    if (box.current) isAtEnd.current = isNearEnd(box.current);
    hold();
  };
  const stayAtEnd = useCallback(() => {
    const element = box.current;
    if (!element || !isAtEnd.current) return;
    isBehind.current = element.querySelector(IN_USE) !== null;
    if (!isBehind.current) element.scrollTop = element.scrollHeight;
  }, [box]);

  useLayoutEffect(() => {
    const element = box.current;
    if (!element || !isReady) return;
    const { current: before } = seen;
    const first = replies[0]?.id;
    const last = replies.at(-1);
    const { scrollHeight: height } = element;
    if (!before) {
      const newLine = element.querySelector<HTMLElement>('[data-new-line]');
      element.scrollTop = newLine ? newLine.offsetTop - ABOVE_NEW_LINE : height;
      isAtEnd.current = isNearEnd(element);
      hold();
    } else if (replies.length > before.count) {
      // The user has just sent this reply, and must see it even after scrolling up.
      if (last?.pending && last.id !== before.last) isAtEnd.current = true;
      if (before.first && first !== before.first) {
        element.scrollTop += height - before.height;
        hold();
      } else stayAtEnd();
    }
    seen.current = { count: replies.length, first, last: last?.id, height };
  }, [box, isReady, replies, stayAtEnd, hold]);

  useEffect(() => {
    const element = box.current;
    const content = element?.firstElementChild;
    if (!element || !content || !isReady) return;
    // Images that load later, edited texts and a new width of the panel change the height of the thread. A growing reply
    // box covers its end. If the thread was scrolled to its end, it is scrolled there again. Otherwise, the first visible
    // row stays in place.
    const sizes = new ResizeObserver(() => {
      const { current: first } = held;
      if (isAtEnd.current) stayAtEnd();
      else if (first?.row.isConnected) element.scrollTop = first.row.offsetTop - first.top;
      hold();
      if (seen.current) seen.current.height = element.scrollHeight;
    });
    for (const resized of [element, content]) sizes.observe(resized);
    const catchUp = () => void (isBehind.current && stayAtEnd());
    const menus = new MutationObserver(catchUp);
    menus.observe(content, { subtree: true, childList: true, attributeFilter: ['aria-expanded'] });
    window.addEventListener('pointerup', catchUp);
    return () => {
      sizes.disconnect();
      menus.disconnect();
      window.removeEventListener('pointerup', catchUp);
    };
  }, [box, isReady, stayAtEnd, hold]);
  useEffect(() => {
    const isInUse = box.current?.contains(document.activeElement);
    if (replies.length > MOST_REPLIES && isAtEnd.current && !isInUse) release();
  }, [box, replies, release]);
  useEffect(() => () => void (isAtEnd.current && onLeaveAtEnd()), [onLeaveAtEnd]);
  return follow;
}
