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

/** Scrolling that the page did itself ends within a pixel of where it was sent. */
const SAME = 1.5;
const QUIET_MS = 200;
/** Scrolling goes on for a while after the wheel, the key or the finger that began it. */
const HAND_MS = 1000;
/** Older messages are asked for at this height, or one view ahead. */
const LEAST_AHEAD = 50;
/** How many messages stay loaded above the drawn ones while somebody reads the end. They go as many at once. */
const KEPT_ABOVE = 200;

/**
 * Decides what an open chat shows of its messages: where it opens, what it follows, and when more are loaded.
 *
 * The view holds its place while what lies around it changes its height: pictures arrive, rows are drawn, the window gets
 * wider. It lets go when the person scrolls, and takes hold of the end when they go there.
 */
export class ListScroll {
  private held: Place | null;
  /** Where the page itself last scrolled to, how high the content was, and how large the box. */
  private sentTo = 0;
  private sentHeight = 0;
  private sentBoxHeight = 0;
  private sentBoxWidth = 0;
  /** When the person last did what may scroll the list. */
  private handAt = Number.NEGATIVE_INFINITY;
  private isNearEnd = true;
  private isMoved = false;
  private isPaging = false;
  /** While the list stands still: whether it goes on to its end afterwards. */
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
    // Without the highlight, so that a message which is pointed out already is still brought into view.
    this.shown = { ...chat, highlightMessageId: null };
    this.held = ((chat.lastScrollTop ?? 0) > 0 && leftPlaceOf(chatId)) || 'end';
  }

  /** The row that a list begins to draw at; null for the end. */
  startKey({ highlightMessageId, messageIdInView, messageIds }: ScrolledChat): string | null {
    const held = this.held && this.held !== 'end' ? this.held.id : null;
    return [highlightMessageId, held, messageIdInView].find((id) => id && messageIds.includes(id)) ?? null;
  }

  /** After each drawing, before the person sees it. */
  follow(rows: DrawnRows, chat: ScrolledChat): void {
    const [top] = this.shown.messageIds;
    if (chat !== this.shown) this.take(chat);
    // At the very top the browser holds the top, not the message that showed there before older ones came in.
    const isAtTop = !this.held && (rows.box.current?.scrollTop ?? 1) < 1;
    if (isAtTop && top && top !== chat.messageIds[0] && chat.messageIds.includes(top))
      this.held = { id: top, below: 0 };
    if (!this.settle(rows)) return;
    rows.fillView();
    this.noteEnd(rows);
    if (!chat.historyLoadError) this.loadFurther(rows);
  }

  /**
   * Finds the place again when what lies around the view has another height. False while the held row is still to be
   * drawn.
   */
  settle(rows: DrawnRows): boolean {
    const box = rows.box.current;
    if (!box) return true;
    // Somebody has scrolled up, and the event that tells of it is still to come. The browser scrolls up by itself as well:
    // in a box that grew or has another width, and where rows that were drawn above are lower than the space they took.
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
    // The browser scrolls too, when the box or what stands above gets another height.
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
    // Not as the list goes: whatever takes its place may have made it narrower by then.
    rememberPlace(this.chatId, this.isNearEnd && !this.shown.isBottomScroll ? 'end' : rows.topRow());
    this.loadFurther(rows);
  }

  noteHand(): void {
    this.handAt = performance.now();
  }

  /** Something else scrolls the list from here on, to a message that was asked for. */
  free(): void {
    this.held = null;
    this.still = null;
  }

  /** The person does something with a message: what they do scrolls the list, if anything. At its end they stay there. */
  letGo({ box }: DrawnRows): void {
    this.noteHand();
    if (this.held !== 'end' && !this.still) this.held = box.current && this.isAtEnd(box.current) ? 'end' : null;
  }

  /** Whatever comes in, what shows stays where it is, until the given function is called. */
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

  /** Goes to a row that is too far away to be drawn. */
  goToRow(rows: DrawnRows, key: string): void {
    // The message may belong to a chat that was open before.
    if (!this.shown.messageIds.includes(key)) return;
    this.free();
    this.held = { id: key, below: (rows.box.current?.clientHeight ?? 0) / 3 };
    flushSync(() => rows.drawRow(key));
  }

  /** The list goes away. */
  leave(): void {
    clearTimeout(this.quiet);
    clearTimeout(this.changing);
    // Not only for another chat, but also for an app or a view of the chats. The very top is a place like any other.
    this.change({ lastScrollTop: Math.max(this.sentTo, 1) });
    this.store.dispatch(releaseLeftChat(this.chatId));
  }

  private take(chat: ScrolledChat): void {
    // The chat was opened again: where the person has scrolled before says nothing any more.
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

  /** Newer messages that are loaded at the end of older ones must not carry the view along. */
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

  /** The person reads the end: nothing is new to them any more. */
  private restAtEnd({ range }: DrawnRows): void {
    const { isShowNewMessageText, isBottomScroll, messageIds, messageIdInView } = this.shown;
    const last = messageIds.at(-1);
    this.change({
      ...(isShowNewMessageText && { isShowNewMessageText: false }),
      ...(!isBottomScroll && last && last !== messageIdInView && { messageIdInView: last }),
    });
    // A chat may stay open for weeks.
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
    // The first unread message lies above the loaded ones.
    const isLanding = Boolean(openUnreadCount);
    if (isTopScroll && (isLanding || box.scrollTop < ahead)) {
      const loaded = messageIds.length;
      void this.load(false).then(() => {
        const { shown } = this;
        // Newer ones may be missing right below, and the drawing has asked for them while these were loading.
        const hasCome = shown.messageIds.length > loaded || !shown.isTopScroll;
        if (hasCome && (isLanding || shown.isBottomScroll)) this.loadFurther(rows);
      });
    } else if (isBottomScroll && distanceToEnd(box) < ahead) void this.load(true);
  }

  private async load(isNewer: boolean): Promise<void> {
    this.isPaging = true;
    // What the view has found out of the loaded messages must not be worked out anew with others.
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

  /** For what changes nothing that shows: the messages come first. */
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
