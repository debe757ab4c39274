import { flushSync } from 'react-dom';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import type { store } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { loadMoreHistoryDataAsync } from '../history/loadHistory';
import { leftPlaceOf, rememberPlace } from './leftPlaces';
import { releaseLeftChat, releaseOldest } from './releaseLeftChat';
import {
  distanceToEnd,
  isLandingDue,
  isNearEnd,
  NEW_MESSAGES_LINE,
  newLastKey,
  type Place,
  placeAfter,
  type ScrolledChat,
} from './scrollPlaces';
import type { DrawnRows } from './useDrawnRows';

type Store = Pick<typeof store, 'dispatch' | 'getState'>;

type Timer = ReturnType<typeof setTimeout> | undefined;

/** Pixels by which the actual scroll position may differ from the one that was set, because browsers round it. */
const SAME = 1.5;
const QUIET_MS = 200;
/** Milliseconds after a wheel, key or touch event in which scrolling counts as done by the user. */
const HAND_MS = 1000;
/**
 * Pixels. More messages are loaded when less than this, or less than the height of the view, is left above or below the
 * visible part.
 */
const LEAST_AHEAD = 50;
/**
 * While the user is at the end, this many messages stay loaded above the rendered ones. Older ones are unloaded in
 * groups of at least this size.
 */
const KEPT_ABOVE = 200;

/**
 * Controls the scroll position of an open chat, and loads more messages when they are needed. The view keeps its place
 * when heights around it change, for example because images load or the window gets wider. When the user scrolls to the
 * end, the view follows new messages until the user scrolls away.
 */
export class ListScroll {
  private held: Place | null;
  /** The last known scroll position, with the height of the content and of the scrolling element at that time. */
  private sentTo = 0;
  private sentHeight = 0;
  private sentBoxHeight = 0;
  private sentBoxWidth = 0;
  /** Time of the user's last input that may scroll the list. */
  private handAt = Number.NEGATIVE_INFINITY;
  private isNearEnd = true;
  private isMoved = false;
  private isPaging = false;
  /**
   * Set while the list must not move, for example while a menu is open. If `followsEnd` is true, the list scrolls to
   * its end afterwards.
   */
  private still: { followsEnd: boolean } | null = null;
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
    // `shown` begins without the highlighted message, so that `follow` notices the highlight as a change and scrolls to
    // the message.
    this.shown = { ...chat, highlightMessageId: null };
    this.held = ((chat.lastScrollTop ?? 0) > 0 && leftPlaceOf(chatId)) || 'end';
  }

  /** Returns the key of the row to show first. Null to start at the end. */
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
    if (chat !== this.shown) this.take(chat);
    // At scroll position 0, the browser doesn't keep the visible messages in place when older ones are added above
    // them. So this code keeps them in place.
    const isAtTop = !this.held && (rows.box.current?.scrollTop ?? 1) < 1;
    if (isAtTop && top && top !== chat.messageIds[0] && chat.messageIds.includes(top))
      this.held = { id: top, below: 0 };
    if (!this.settle(rows)) return;
    rows.fillView();
    this.noteEnd(rows);
    if (!chat.historyLoadError) this.loadFurther(rows);
  }

  /**
   * Scrolls back to the position in `held` after heights have changed. Returns false when the row at this position must
   * be rendered first.
   */
  settle(rows: DrawnRows): boolean {
    const box = rows.box.current;
    if (!box) return true;
    // Detects that the user has scrolled up, before the scroll event arrives. The browser also scrolls up without the
    // user: when the scrolling element has grown or has another width, and when newly rendered rows are lower than
    // estimated.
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
      box.scrollTop += element.getBoundingClientRect().top - box.getBoundingClientRect().top - this.held.below;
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
    // The browser also scrolls by itself when the height of the list or of its content changes. The list then returns
    // to the position in `held`.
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
    // The position is saved on each scroll. In `leave`, it would be too late, because the next view may already have
    // made the list narrower.
    rememberPlace(this.chatId, this.isNearEnd && !this.shown.isBottomScroll ? 'end' : rows.topRow());
    this.loadFurther(rows);
  }

  noteHand(): void {
    this.handAt = performance.now();
  }

  /**
   * Called before other code scrolls the list to a message. Otherwise, the list would return to the position in `held`.
   */
  free(): void {
    this.held = null;
    this.still = null;
  }

  /**
   * Called when the user clicks or presses a key in the list, because this may scroll it. The list then no longer keeps
   * a row in place. Only a list that is at its end still follows new messages.
   */
  letGo({ box }: DrawnRows): void {
    this.noteHand();
    if (this.held !== 'end' && !this.still) this.held = box.current && this.isAtEnd(box.current) ? 'end' : null;
  }

  /** Keeps the visible messages in place until the returned function is called. */
  holdStill(rowsNow: () => DrawnRows): () => void {
    const still = { followsEnd: this.held === 'end' };
    this.still = still;
    if (still.followsEnd) this.held = rowsNow().topRow();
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
    // Does nothing if the message belongs to the chat that was open before.
    if (!this.shown.messageIds.includes(key)) return;
    this.free();
    this.held = { id: key, below: (rows.box.current?.clientHeight ?? 0) / 3 };
    flushSync(() => rows.drawRow(key));
  }

  /** Called when the list is removed. */
  leave(): void {
    clearTimeout(this.quiet);
    clearTimeout(this.changing);
    // Saves the position, because the list is also removed when the user opens another app and may return. The saved
    // value is at least 1, because 0 means that no position is saved.
    this.change({ lastScrollTop: Math.max(this.sentTo, 1) });
    this.store.dispatch(releaseLeftChat(this.chatId));
  }

  private take(chat: ScrolledChat): void {
    // The chat was opened again, so earlier scrolling no longer matters.
    if (chat.landOnAnchorPending && !this.shown.landOnAnchorPending) this.isMoved = false;
    const { shown: before, isNearEnd: wasNearEnd, isMoved, isPaging } = this;
    const isOwn = (key: string) => this.isOwn(key);
    this.shown = chat;
    const place = placeAfter(before, chat, { isNearEnd: wasNearEnd, isMoved, isPaging, isOwn });
    if (place === 'end' && this.still) this.still.followsEnd = true;
    else if (place) this.held = place;
    const last = newLastKey(before, chat);
    const isMissed = last !== null && !place && !wasNearEnd && !isPaging && !isOwn(last);
    const { openUnreadCount, newMessagesLineId, newMessagesAbove, isDirty } = chat;
    this.changeLater({
      ...(!isDirty && { openUnreadCount, newMessagesLineId, newMessagesAbove, lastScrollTop: undefined }),
      ...(isLandingDue(chat) && { landOnAnchorPending: false }),
      ...(isMissed && { isShowNewMessageText: true }),
    });
  }

  /**
   * True when the newest messages are visible. False while newer messages are still to be loaded, because the list
   * would otherwise jump to their end.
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
    this.change({
      ...(isShowNewMessageText && { isShowNewMessageText: false }),
      ...(!isBottomScroll && last && last !== messageIdInView && { messageIdInView: last }),
    });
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
    // The first unread message isn't loaded yet, so older messages are loaded until it is.
    const isLanding = Boolean(openUnreadCount);
    if (isTopScroll && (isLanding || box.scrollTop < ahead)) {
      const loaded = messageIds.length;
      void this.load(false).then(() => {
        const { shown } = this;
        // Checks again whether more messages are needed. Older and newer ones can't be loaded at the same time, so
        // newer ones may still be missing.
        const hasCome = shown.messageIds.length > loaded || !shown.isTopScroll;
        if (hasCome && (isLanding || shown.isBottomScroll)) this.loadFurther(rows);
      });
    } else if (isBottomScroll && distanceToEnd(box) < ahead) void this.load(true);
  }

  private async load(isNewer: boolean): Promise<void> {
    this.isPaging = true;
    // Saves the waiting changes before more messages are loaded, because the changes were computed for the messages
    // that are loaded now.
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

  /**
   * Collects changes that aren't visible. They are saved after the messages were rendered, so that saving doesn't delay
   * the rendering.
   */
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
