/*
 * Wraps the messages in the scrolling box and passes its events to the `ListScroll` object, which
 * decides about the position. Layout effects let that object follow new rows before the browser
 * paints, and leave when it is replaced or the list goes away. Other code can reach the list
 * through the registered functions, for example to show a row.
 */
import { ArrowDown } from 'lucide-react';
import { type ReactNode, startTransition, useEffect, useLayoutEffect, useRef } from 'react';
import { useSelector } from 'react-redux';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { ListScroll } from './ListScroll';
import styles from './MessageScrollContainer.module.css';
import { registerList } from './rowElementOf';
import type { ScrolledChat } from './scrollPositions';
import type { DrawnRows } from './useDrawnRows';

interface MessageScrollContainerProps {
  chatId: string;
  chat: ScrolledChat;
  rows: DrawnRows;
  scroll: ListScroll;
  /**
   * The button that jumps to the end is drawn only when this and the chat's `isBottomScroll` are
   * both false.
   */
  isAtBottom: boolean;
  children: ReactNode;
}

export function MessageScrollContainer({
  chatId,
  chat,
  rows,
  scroll,
  isAtBottom,
  children,
}: MessageScrollContainerProps) {
  const isLoading = useSelector((state: RootState) => state.chats.historyLoads.includes(chatId));
  // Decides about the spinner alone. `isLoading` comes from a separate list and makes the scroll
  // object follow again when a load starts or ends.
  const showsLoader = useSelector((state: RootState) => state.chats.shownHistoryLoads.includes(chatId));
  // The effects below run once per scroll object, so their callbacks would keep the rows of an old
  // render. They read this ref to get the newest ones.
  const latest = useRef(rows);
  latest.current = rows;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the view may wait for the end of a load before it scrolls
  useLayoutEffect(() => scroll.follow(rows, chat), [scroll, rows, chat, isLoading]);
  useLayoutEffect(() => () => scroll.leave(), [scroll]);
  useEffect(() => {
    return registerList({
      show: (key) => scroll.goToRow(latest.current, key),
      free: () => scroll.free(),
      holdStill: () => scroll.holdStill(() => latest.current),
    });
  }, [scroll]);
  useEffect(() => {
    const box = latest.current.box.current;
    const observer = new ResizeObserver(() => scroll.settle(latest.current));
    // Both the box and its content are watched, because a row that grows, say when an image loads,
    // can change the content's height and leave the box's size as it was.
    for (const element of [box, box?.firstElementChild]) if (element) observer.observe(element);
    return () => observer.disconnect();
  }, [scroll]);
  // When the browser is idle, draws more rows around the visible ones, so that they are ready when the user scrolls.
  useEffect(() => {
    const handle = requestIdleCallback(() => startTransition(rows.drawAhead));
    // New rows cancel the waiting callback, so drawing ahead never starts from an outdated range.
    return () => cancelIdleCallback(handle);
  }, [rows]);

  /** Otherwise, a message that arrives while the user is selecting text would also select other messages. */
  const holdWhilePressed = () => {
    const release = scroll.holdStill(() => latest.current);
    // One signal removes all three listeners, so whichever event comes first releases the hold and
    // the others do nothing. They are on the window because the pointer may be let go outside the
    // list.
    const end = new AbortController();
    const letGo = () => {
      end.abort();
      release();
    };
    for (const type of ['pointerup', 'pointercancel', 'blur']) {
      window.addEventListener(type, letGo, { signal: end.signal });
    }
  };

  return (
    <div className={styles.frame}>
      <div
        id="scrollbarchatitem"
        ref={rows.box}
        className={styles.box}
        onScroll={() => scroll.onScroll(rows)}
        onWheel={() => scroll.noteHand()}
        onTouchMove={() => scroll.noteHand()}
        onKeyDownCapture={() => scroll.letGo(rows)}
        onPointerDownCapture={({ button, target, currentTarget }) => {
          scroll.letGo(rows);
          // Only for messages: browsers don't report when the scroll bar is released, and React also reports clicks in
          // menus and dialogs that a message has opened.
          const isInside = target !== currentTarget && currentTarget.contains(target as Node);
          if (button === 0 && isInside) holdWhilePressed();
        }}
        onClickCapture={(event) => {
          // Runs in the capture phase, so a click that the scroll object reports as misplaced is
          // stopped before it reaches a link or button in a row. Clicks from menus and dialogs
          // outside the box pass through.
          if (!event.currentTarget.contains(event.target as Node) || !scroll.isMisplaced(event.nativeEvent)) return;
          event.preventDefault();
          event.stopPropagation();
        }}
      >
        {children}
      </div>
      {showsLoader && chat.messageIds.length > 0 && (
        <span className={styles.loader}>
          <Spinner label={translator.__('please_wait')} />
        </span>
      )}
      {!isAtBottom && !chat.isBottomScroll && (
        <button
          type="button"
          className={controls.toEnd}
          title={translator.__('jump_to_bottom')}
          aria-label={translator.__('jump_to_bottom')}
          onClick={() => scroll.goToEnd(rows)}
        >
          <Icon icon={ArrowDown} />
        </button>
      )}
    </div>
  );
}
