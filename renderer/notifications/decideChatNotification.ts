import { isChatMuted } from '../chats/store/unreadRules';
import { isPageCovered } from '../foundation/dialogs/useIsTopDialog';
import { KV } from '../foundation/KV';
import type { RootState } from '../foundation/store/store';
import { getLocalPref, type LocalPref } from '../preferences/localPref';
import { mentionsMe, mentionsMeDirectly } from '../realtime/presence/mentionsMe';
import type { Chat } from '../server/chatAdapters/records';
import { isThreadPanelVisible } from '../threads/threadsSelectors';
import { isFocusedRoom, isSelfDnd } from './notificationState';

interface Effects {
  showToaster: boolean;
  playSound: boolean;
  flashIcon: boolean;
}

export interface ChatNotificationDecision extends Effects {
  reason:
    | 'no-message'
    | 'self'
    | 'focused-room'
    | 'muted'
    | 'dnd'
    | 'level-none'
    | 'not-addressed'
    | 'shown'
    | 'notifications-off'
    | 'ask-server';
  updateBadge: boolean;
  /**
   * Set when the app must first find out whether the message mentions the user, or whether it belongs to a thread that
   * they follow. If so, carry out `pending`.
   */
  ask?: 'mention' | 'thread';
  pending?: Effects;
}

/** A message as received from the push connection. */
interface ArrivedMessage {
  user_id?: unknown;
  userId?: unknown;
  sender_id?: unknown;
  body?: unknown;
  is_important?: unknown;
  is_read_receipt?: unknown;
  ack_type?: unknown;
  in_thread?: unknown;
  thread_only?: unknown;
}

interface Arrival {
  message: ArrivedMessage | null | undefined;
  chatId: string | null | undefined;
  chat: Partial<Chat> | null | undefined;
  /** Set for a reply that is shown only in its thread. */
  threadRootServerId?: string | number | null;
}

const isSamePerson = (one: unknown, other: unknown) =>
  one !== null && one !== undefined && one !== '' && Number(one) === Number(other);

/** True when the window has the focus and nothing, such as a dialog, covers the chat or thread of the message. */
export function isConversationVisible(
  state: RootState,
  { chatId, threadRootServerId }: Pick<Arrival, 'chatId' | 'threadRootServerId'>,
): boolean {
  if (isPageCovered()) return false;
  if (!threadRootServerId) return isFocusedRoom(state, chatId);
  const isOpen = Number(state.threads.panel?.rootServerId) === Number(threadRootServerId);
  return KV.isOnFocus && isOpen && isThreadPanelVisible(state);
}

type Addressed = 'yes' | 'no' | 'mention' | 'thread';

function howAddressed(message: ArrivedMessage, chat: Partial<Chat>, userId: unknown): Addressed {
  if (!chat.isGroupChat) return 'yes';
  const asksForAnswer =
    message.is_important === true ||
    message.is_read_receipt === true ||
    (typeof message.ack_type === 'string' && message.ack_type.trim() !== '');
  if (asksForAnswer || mentionsMeDirectly(message.body, userId)) return 'yes';
  if (mentionsMe(message.body, userId)) return 'mention';
  return message.in_thread === true && message.thread_only !== true ? 'thread' : 'no';
}

const isAudible = ({ playChatNotifSound, chatNotifSound }: Partial<LocalPref>) =>
  playChatNotifSound !== false && !['', 'none'].includes(String(chatNotifSound ?? '').toLowerCase());

/** Decides whether a new message causes a notification, a sound and a flashing icon, and gives the reason. */
export function decideChatNotification(state: RootState, arrival: Arrival): ChatNotificationDecision {
  const { message, chat } = arrival;
  const silent = (reason: ChatNotificationDecision['reason'], updateBadge = true): ChatNotificationDecision => ({
    reason,
    showToaster: false,
    playSound: false,
    updateBadge,
    flashIcon: false,
  });
  if (!message || !chat) return silent('no-message');
  const userId = state.auth.currentUserId;
  if (isSamePerson(message.user_id ?? message.userId ?? message.sender_id, userId)) return silent('self', false);
  if (isConversationVisible(state, arrival)) return silent('focused-room');
  if (isChatMuted(chat)) return silent('muted');
  if (isSelfDnd(state)) return silent('dnd');
  if (chat.notifyLevel === 'none') return silent('level-none');
  const isChoosy = chat.notifyLevel === 'mentions' && !arrival.threadRootServerId;
  const addressed = isChoosy ? howAddressed(message, chat, userId) : 'yes';
  if (addressed === 'no') return silent('not-addressed');

  const preferences = getLocalPref();
  if (preferences.notifyOnNewChatNew === false) return silent('notifications-off');
  const effects: Effects = {
    showToaster: true,
    playSound: isAudible(preferences),
    flashIcon: !KV.isOnFocus && preferences.flashIconChatMessage !== false,
  };
  if (addressed !== 'yes') return { ...silent('ask-server'), ask: addressed, pending: effects };
  return { ...effects, reason: 'shown', updateBadge: true };
}

/** Decides whether a notification without a message, such as a reminder, is shown and plays a sound. */
export function decideSystemNotification(state: RootState) {
  if (isSelfDnd(state)) return { reason: 'dnd', showToaster: false, playSound: false } as const;
  return { reason: 'shown', showToaster: true, playSound: isAudible(getLocalPref()) } as const;
}
