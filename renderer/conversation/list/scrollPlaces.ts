import type { Chat } from '../../server/chatAdapters/records';

/** What the view holds on to: its end, or an element at so many pixels below its top. */
export type Place = 'end' | { id: string; below: number };

export const NEW_MESSAGES_LINE = 'new-messages-line';
/** How much of what stands above a found message shows too. */
const LANDING_GAP = 48;

const END_ZONE = 114;

type Box = Pick<HTMLElement, 'scrollTop' | 'clientHeight' | 'scrollHeight'>;

export const distanceToEnd = ({ scrollTop, clientHeight, scrollHeight }: Box): number =>
  scrollHeight - clientHeight - scrollTop;

/** Whoever is there reads the newest messages, and follows them. */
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

/** What the view of a chat follows. */
export type ScrolledChat = Pick<Chat, (typeof scrolledFields)[number]>;

export const toScrolledChat = (chat: Chat): ScrolledChat =>
  Object.fromEntries(scrolledFields.map((field) => [field, chat[field]])) as ScrolledChat;

interface View {
  isNearEnd: boolean;
  /** The person has scrolled since the chat was opened. */
  isMoved: boolean;
  /** Messages join the loaded ones because the person scrolled there. */
  isPaging: boolean;
  isOwn: (key: string) => boolean;
}

const atElement = (id: string): Place => ({ id, below: LANDING_GAP });

/** The message at the end, when it came since. */
export function newLastKey({ messageIds: earlier }: ScrolledChat, { messageIds }: ScrolledChat): string | null {
  const last = messageIds.at(-1);
  return last !== undefined && messageIds.length > earlier.length && !earlier.includes(last) ? last : null;
}

/** Whether the chat is to be shown from its first new message on, and can be by now. */
export const isLandingDue = ({ landOnAnchorPending, isDirty, openUnreadCount }: ScrolledChat): boolean =>
  Boolean(landOnAnchorPending && !isDirty && !openUnreadCount);

/** Where the view of an open chat goes after a change; null leaves the person where they are. */
export function placeAfter(before: ScrolledChat, now: ScrolledChat, view: View): Place | null {
  const { messageIds, messageIdInView: wanted, highlightMessageId: highlight } = now;
  if (highlight && messageIds.includes(highlight)) {
    const isAskedAgain = now.highlightedAt !== before.highlightedAt;
    const isNew = highlight !== before.highlightMessageId || !before.messageIds.includes(highlight);
    if (isAskedAgain || isNew) return atElement(highlight);
  }
  if (isLandingDue(now)) {
    if (view.isMoved) return null;
    const { newMessagesLineId: first, newMessagesAbove } = now;
    // While more of the new messages are still to be loaded, the line moves up with them. The view stays.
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
