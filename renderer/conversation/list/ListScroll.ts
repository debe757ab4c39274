import { flushSync } from 'react-dom';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { UNSEEN_MS } from '../../foundation/inputGuard/movedRows';
import { lastPress } from '../../foundation/inputGuard/pointerActivity';
import type { store } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { loadMoreHistoryDataAsync } from '../history/loadHistory';
import { savedScrollPosition, saveScrollPosition } from './savedScrollPositions';
import {
  distanceToEnd,
  isNearEnd,
  NEW_MESSAGES_LINE,
  newLastKey,
  positionAfter,
  type ScrolledChat,
  type ScrollPosition,
  shouldScrollToUnread,
} from './scrollPositions';
import { releaseOldest, unloadClosedChat } from './unloadClosedChat';
import type { DrawnRows } from './useDrawnRows';

type Store = Pick<typeof store, 'dispatch' | 'getState'>;

type Timer = ReturnType<typeof setTimeout> | undefined;

/** Pixels by which the actual scroll position may differ from the one that was set, because browsers round it. */
const SAME = 1.5;
const QUIET_MS = 200;
/** For this many milliseconds after a click or a wheel, key or touch event, scrolling counts as done by the user. */
const HAND_MS = 1000;
/** Pixels. More messages are loaded when less than this, or less than the height of the list, is left to scroll. */
const LEAST_AHEAD = 50;
/** When the user is at the end of the chat, older messages are unloaded. This many above the rendered ones stay. */
const KEPT_ABOVE = 200;

/** Returns how many pixels a row is below the position that it should have. */
const distanceFrom = ({ below }: { below: number }, row: Element, box: Element) =>
  row.getBoundingClientRect().top - box.getBoundingClientRect().top - below;

/**
 * Controls the scroll position of an open chat, and loads more messages when they are needed. The visible messages stay
 * in place when others change their height, for example because images load. At the end of the chat, the list follows
 * new messages.
 */
export class ListScroll {
  private held: ScrollPosition | null;
  /**
   * The last known scroll position. The next three fields are the last known sizes of the content and of the scrolling
   * element.
   */
  private sentTo = 0;
  private sentHeight = 0;
  private sentBoxHeight = 0;
  private sentBoxWidth = 0;
  /** Time of the user's last input that can scroll the list. */
  private handAt = Number.NEGATIVE_INFINITY;
  private isNearEnd = true;
  private isMoved = false;
  private isPaging = false;
  /**
   * Set while the list must not move, for example while a menu is open. If `followsEnd` is true, the list scrolls to
   * its end afterwards.
   */
  private still: { followsEnd: boolean } | null = null;
  /** The time at which new messages have last pushed the others up, and the last message before them. */
  private pushed = { at: Number.NEGATIVE_INFINITY, last: '' };
  private shown: ScrolledChat;
  private quiet: Timer;
  private changes: Partial<Chat> = {};
  private changing: Timer;

  constructor(
    private readonly chatId: string,
    chat: ScrolledChat,
    private readonly store: Store,
    private readonly onEnd: (isNearEnd: boolean) => void,
  ) {
    // Starts without the highlight, so that the first call of `follow` treats it as new and scrolls to the highlighted
    // message.
    this.shown = { ...chat, highlightMessageId: null };
    this.held = ((chat.lastScrollTop ?? 0) > 0 && savedScrollPosition(chatId)) || 'end';
  }

  /** Returns the key of the message at which the list opens. Null to open it at the end. */
  startKey({ highlightMessageId, messageIdInView, messageIds }: ScrolledChat): string | null {
    const held = this.held && this.held !== 'end' ? this.held.id : null;
    return [highlightMessageId, held, messageIdInView].find((id) => id && messageIds.includes(id)) ?? null;
  }

  /**
   * Called after each rendering, before the browser paints. Corrects the scroll position, and loads more messages if
   * necessary.
   */
  follow(rows: DrawnRows, chat: ScrolledChat): void {
    const [top] = this.shown.messageIds;
    const last = newLastKey(this.shown, chat) && this.shown.messageIds.at(-1);
    if (chat !== this.shown) this.take(chat);
    if (top && top !== chat.messageIds[0] && chat.messageIds.includes(top)) this.holdIfPushed(rows.box.current, top);
    if (!this.settle(rows)) return;
    if (last && this.held === 'end') this.pushed = { at: performance.now(), last };
    rows.fillView();
    this.noteEnd(rows);
    if (!chat.historyLoadError) this.loadFurther(rows);
  }

  /**
   * Restores the scroll position after heights have changed. Returns false when the row at this position must be
   * rendered first.
   */
  settle(rows: DrawnRows): boolean {
    const box = rows.box.current;
    if (!box) return true;
    // Finds out whether the user has just scrolled up, even before the scroll event. The list must then not return to
    // its end. If the content has shrunk, or the scrolling element is higher or has another width, the browser may have
    // scrolled, not the user.
    const isByHand = performance.now() - this.handAt < HAND_MS;
    const isHigher = box.scrollTop < this.sentTo - SAME && box.scrollHeight >= this.sentHeight;
    const isOtherBox = box.clientHeight > this.sentBoxHeight || box.clientWidth !== this.sentBoxWidth;
    if (this.held === 'end' && isByHand && isHigher && !isOtherBox && distanceToEnd(box) > SAME) this.held = null;
    if (!this.held) return true;
    const element = this.held === 'end' ? null : document.getElementById(this.held.id);
    if (this.held !== 'end' && !element) {
      const key = this.held.id === NEW_MESSAGES_LINE ? this.shown.newMessagesLineId : this.held.id;
      if (key && rows.drawRow(key)) return false;
      this.held = 'end';
    }
    if (this.held === 'end') box.scrollTop = box.scrollHeight;
    else if (element) {
      box.scrollTop += distanceFrom(this.held, element, box);
    }
    this.sentTo = box.scrollTop;
    this.sentHeight = box.scrollHeight;
    this.sentBoxHeight = box.clientHeight;
    this.sentBoxWidth = box.clientWidth;
    return true;
  }

  onScroll(rows: DrawnRows): void {
    const box = rows.box.current;
    if (!box) return;
    const isElsewhere = Math.abs(box.scrollTop - this.sentTo) > SAME;
    // When heights change, the browser scrolls by itself. The list then returns to its previous position.
    const isResized = box.scrollHeight !== this.sentHeight || box.clientHeight !== this.sentBoxHeight;
    if (isElsewhere && this.held && isResized) this.settle(rows);
    else if (isElsewhere) {
      this.isMoved = true;
      this.held = this.isAtEnd(box) ? 'end' : null;
      if (this.still) this.still.followsEnd = this.held === 'end';
      this.sentTo = box.scrollTop;
    }
    this.noteEnd(rows);
    rows.followScroll();
    // The position is saved here and not in `leave`, because by then the next view may have changed the width of the
    // list.
    saveScrollPosition(this.chatId, this.isNearEnd && !this.shown.isBottomScroll ? 'end' : rows.topRow());
    this.loadFurther(rows);
  }

  /**
   * True when a new message has just moved another button below the pointer. The click would for example add a reaction
   * to the wrong message.
   */
  isMisplaced({ target, clientX, clientY, detail }: MouseEvent): boolean {
    const { at, last } = this.pushed;
    const pressedAfter = (lastPress()?.timeStamp ?? 0) - at;
    if (detail === 0 || pressedAfter < 0 || pressedAfter > UNSEEN_MS) return false;
    const bottomOf = (key = '') => document.getElementById(key)?.getBoundingClientRect().bottom ?? 0;
    const pushedBy = bottomOf(this.shown.messageIds.at(-1)) - bottomOf(last);
    const controlOf = (element: Element | null) => element?.closest('a, button, input') ?? null;
    return controlOf(target as Element) !== controlOf(document.elementFromPoint(clientX, clientY - pushedBy));
  }

  noteHand(): void {
    this.handAt = performance.now();
  }

  /**
   * Called before other code scrolls the list to a message. Otherwise, the list would return to its previous position.
   */
  free(): void {
    this.held = null;
    this.still = null;
  }

  /**
   * Called when the user clicks or presses a key in the list. This can scroll the list, which must then not return to
   * its previous position.
   */
  letGo({ box }: DrawnRows): void {
    this.noteHand();
    if (this.held !== 'end' && !this.still) this.held = box.current && this.isAtEnd(box.current) ? 'end' : null;
  }

  /** Keeps the visible messages in place until the returned function is called. */
  holdStill(rowsNow: () => DrawnRows): () => void {
    const still = { followsEnd: this.held === 'end' || this.still?.followsEnd === true };
    this.still = still;
    if (this.held === 'end') this.held = rowsNow().topRow();
    return () => {
      if (this.still !== still) return;
      this.still = null;
      if (still.followsEnd) this.goToEnd(rowsNow());
    };
  }

  goToEnd(rows: DrawnRows): void {
    this.held = 'end';
    this.settle(rows);
  }

  /** Scrolls to a row that may not be rendered yet. */
  goToRow(rows: DrawnRows, key: string): void {
    // The message may belong to a chat that is no longer open.
    if (!this.shown.messageIds.includes(key)) return;
    this.free();
    this.held = { id: key, below: (rows.box.current?.clientHeight ?? 0) / 3 };
    flushSync(() => rows.drawRow(key));
    this.settle(rows);
  }

  /** Called when the list is removed. */
  leave(): void {
    clearTimeout(this.quiet);
    clearTimeout(this.changing);
    // Any value above 0 restores the position in `savedScrollPositions.ts` when the user returns to the chat. 0 means
    // that no position was saved.
    this.change({ lastScrollTop: Math.max(this.sentTo, 1) });
    this.store.dispatch(unloadClosedChat(this.chatId));
  }

  /**
   * Called when older messages have been added above `top`. Usually, the browser keeps the visible messages in place, but
   * not at scroll position 0, and not if the first visible row changes its padding or margin. For example, a message
   * loses its author's name and some padding if the one above has the same author. The list then returns to its previous
   * position.
   */
  private holdIfPushed(box: HTMLElement | null, top: string): void {
    if (this.held || !box) return;
    const saved = savedScrollPosition(this.chatId);
    // If the list is hardly higher than its visible part, its position is saved as 'end', even at the top.
    const atTop = box.scrollTop < 1 ? { id: top, below: 0 } : null;
    const seen = saved && saved !== 'end' ? saved : atTop;
    const row = seen && document.getElementById(seen.id);
    if (row && Math.abs(distanceFrom(seen, row, box)) > SAME) this.held = seen;
  }

  private take(chat: ScrolledChat): void {
    // The chat was opened again, so it scrolls to the first new message even if the user had scrolled before.
    if (chat.landOnAnchorPending && !this.shown.landOnAnchorPending) this.isMoved = false;
    const { shown: before, isNearEnd: wasNearEnd, isMoved, isPaging } = this;
    const isOwn = (key: string) => this.isOwn(key);
    this.shown = chat;
    const place = positionAfter(before, chat, { isNearEnd: wasNearEnd, isMoved, isPaging, isOwn });
    if (place === 'end' && this.still) this.still.followsEnd = true;
    else if (place) this.held = place;
    const last = newLastKey(before, chat);
    // While the list waits to follow its end, the badge would make it smaller. The browser would then scroll while the
    // user is selecting text near the lower edge.
    const isMissed = last !== null && !place && !wasNearEnd && !isPaging && !isOwn(last) && !this.still?.followsEnd;
    const { openUnreadCount, newMessagesLineId, newMessagesAbove, isDirty } = chat;
    this.changeLater({
      ...(!isDirty && { openUnreadCount, newMessagesLineId, newMessagesAbove, lastScrollTop: undefined }),
      ...(shouldScrollToUnread(chat) && { landOnAnchorPending: false }),
      ...(isMissed && { isShowNewMessageText: true }),
    });
  }

  /**
   * True at the end of the list, unless newer messages are still to be loaded. The list would otherwise follow its end
   * and jump past them.
   */
  private isAtEnd(box: HTMLElement): boolean {
    return distanceToEnd(box) <= SAME && !this.shown.isBottomScroll;
  }

  private noteEnd(rows: DrawnRows): void {
    const box = rows.box.current;
    if (!box) return;
    this.isNearEnd = isNearEnd(box);
    this.onEnd(this.isNearEnd && !this.shown.isBottomScroll);
    clearTimeout(this.quiet);
    if (this.isNearEnd) this.quiet = setTimeout(() => this.restAtEnd(rows), QUIET_MS);
  }

  /** Called when the user has stayed at the end of the list for a moment. Hides the hint about new messages. */
  private restAtEnd({ range }: DrawnRows): void {
    const { isShowNewMessageText, isBottomScroll, messageIds, messageIdInView } = this.shown;
    const last = messageIds.at(-1);
    if (!isBottomScroll && last && last !== messageIdInView) {
      // Without this line, the list would treat the change as a jump to the last message. It would hide a message just
      // above that the user has opened from a search, for example.
      this.shown = { ...this.shown, messageIdInView: last };
      this.change({ messageIdInView: last });
    }
    if (isShowNewMessageText) this.change({ isShowNewMessageText: false });
    // Unloads old messages, because a chat may stay open for weeks and would use more and more memory.
    const isWhole = messageIds === this.store.getState().chats.byId.get(this.chatId)?.messageIds;
    const spare = range.first - KEPT_ABOVE;
    if (isWhole && spare >= KEPT_ABOVE) this.store.dispatch(releaseOldest(this.chatId, spare));
  }

  private loadFurther(rows: DrawnRows): void {
    const box = rows.box.current;
    const { isTopScroll, isBottomScroll, isDirty, messageIds, openUnreadCount } = this.shown;
    const isLoading = this.isPaging || this.store.getState().chats.historyLoads.includes(this.chatId);
    if (!box || isLoading || isDirty || messageIds.length === 0) return;
    const ahead = Math.max(box.clientHeight, LEAST_AHEAD);
    // True while older messages must be loaded to find the first unread one. This ends at `MOST_AT_ONCE` messages, see
    // `useScrolledChat.ts`.
    const isLanding = Boolean(openUnreadCount);
    if (isTopScroll && (isLanding || box.scrollTop < ahead)) {
      const loaded = messageIds.length;
      void this.load(false).then(() => {
        const { shown } = this;
        // Continues if the first unread message is still missing, or if there are newer messages to load. These had to
        // wait for the older ones.
        const hasCome = shown.messageIds.length > loaded || !shown.isTopScroll;
        if (hasCome && (isLanding || shown.isBottomScroll)) this.loadFurther(rows);
      });
    } else if (isBottomScroll && distanceToEnd(box) < ahead) {
      // After a connection loss, the list must not follow its end, or the user would skip the missed messages.
      if (this.held === 'end') this.held = rows.topRow();
      void this.load(true);
    }
  }

  private async load(isNewer: boolean): Promise<void> {
    this.isPaging = true;
    // Saves the delayed changes now, because loading more messages makes them outdated.
    this.changeNow();
    await this.store.dispatch(loadMoreHistoryDataAsync(isNewer));
    this.isPaging = false;
  }

  private isOwn(key: string): boolean {
    const { messages, auth } = this.store.getState();
    return String(messages.byId.get(key)?.userId) === String(auth.currentUserId);
  }

  private change(fields: Partial<Chat>): void {
    const chat = this.store.getState().chats.byId.get(this.chatId);
    const isNew = Object.entries(fields).some(([name, value]) => chat?.[name as keyof Chat] !== value);
    if (isNew) this.store.dispatch(updateChat({ ...fields, id: this.chatId }));
  }

  /** Saves changes to the chat after the messages were rendered, so that saving doesn't delay the rendering. */
  private changeLater(fields: Partial<Chat>): void {
    this.changes = { ...this.changes, ...fields };
    this.changing ??= setTimeout(() => this.changeNow());
  }

  private changeNow(): void {
    const { changes } = this;
    clearTimeout(this.changing);
    this.changing = undefined;
    this.changes = {};
    this.change(changes);
  }
}
