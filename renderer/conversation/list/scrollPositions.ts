import type { Chat } from '../../server/chatAdapters/records';

/**
 * The position that the list keeps: its end, or an element whose top is `below` pixels from the top of the visible
 * part.
 */
export type ScrollPosition = 'end' | { id: string; below: number };

export const NEW_MESSAGES_LINE = 'new-messages-line';
/** Pixels that stay visible above a message after scrolling to it. */
const LANDING_GAP = 48;

const END_ZONE = 114;

type Box = Pick<HTMLElement, 'scrollTop' | 'clientHeight' | 'scrollHeight'>;

export const distanceToEnd = ({ scrollTop, clientHeight, scrollHeight }: Box): number =>
  scrollHeight - clientHeight - scrollTop;

/** True when the user can see the newest loaded messages. The list then scrolls down with each new one. */
export const isNearEnd = (box: Box): boolean => distanceToEnd(box) <= END_ZONE;

const scrolledFields = [
  'messageIds',
  'messageIdInView',
  'highlightMessageId',
  'highlightedAt',
  'newMessagesLineId',
  'newMessagesAbove',
  'openUnreadCount',
  'landOnAnchorPending',
  'lastScrollTop',
  'catchUpLandedAt',
  'isDirty',
  'isTopScroll',
  'isBottomScroll',
  'isShowNewMessageText',
  'historyLoadError',
] as const satisfies readonly (keyof Chat)[];

export type ScrolledChat = Pick<Chat, (typeof scrolledFields)[number]>;

export const toScrolledChat = (chat: Chat): ScrolledChat =>
  Object.fromEntries(scrolledFields.map((field) => [field, chat[field]])) as ScrolledChat;

interface View {
  isNearEnd: boolean;
  /** True when the user has scrolled since the chat was opened. */
  isMoved: boolean;
  /** True while older or newer messages are being loaded. */
  isPaging: boolean;
  isOwn: (key: string) => boolean;
}

const atElement = (id: string): ScrollPosition => ({ id, below: LANDING_GAP });

/** Returns the key of the last message if it has just been added. Otherwise null. */
export function newLastKey({ messageIds: earlier }: ScrolledChat, { messageIds }: ScrolledChat): string | null {
  const last = messageIds.at(-1);
  return last !== undefined && messageIds.length > earlier.length && !earlier.includes(last) ? last : null;
}

/** True when the chat was opened and should now scroll to its first new message. */
export const shouldScrollToUnread = ({ landOnAnchorPending, isDirty, openUnreadCount }: ScrolledChat): boolean =>
  Boolean(landOnAnchorPending && !isDirty && !openUnreadCount);

/** Returns the position to which the list scrolls after the chat has changed. Null when the list keeps its position. */
export function positionAfter(before: ScrolledChat, now: ScrolledChat, view: View): ScrollPosition | null {
  const { messageIds, messageIdInView: wanted, highlightMessageId: highlight } = now;
  if (highlight && messageIds.includes(highlight)) {
    const isAskedAgain = now.highlightedAt !== before.highlightedAt;
    const isNew = highlight !== before.highlightMessageId || !before.messageIds.includes(highlight);
    if (isAskedAgain || isNew) return atElement(highlight);
  }
  if (shouldScrollToUnread(now)) {
    const { newMessagesLineId: first, newMessagesAbove } = now;
    // If the user has scrolled while the messages were loading, the list stays there. But it doesn't stay at the end,
    // because the user would skip the new messages.
    if (view.isMoved && !(first && view.isNearEnd)) return null;
    // The "new messages" line moves up when older unread messages are loaded later. The list must not scroll with the
    // line, so it keeps the message below the line in place.
    return first ? atElement(newMessagesAbove ? first : NEW_MESSAGES_LINE) : 'end';
  }
  if (view.isPaging) return null;
  const isCaughtUp = now.catchUpLandedAt !== before.catchUpLandedAt;
  const isReloaded = before.isDirty && !now.isDirty;
  if (wanted && wanted !== before.messageIdInView && !isCaughtUp && !isReloaded && messageIds.includes(wanted)) {
    return wanted === messageIds.at(-1) ? 'end' : atElement(wanted);
  }
  const last = newLastKey(before, now);
  return last && (view.isNearEnd || (!isCaughtUp && view.isOwn(last))) ? 'end' : null;
}
