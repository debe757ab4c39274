import { selectAskAiDockShown } from '../askAi/dock/dockSelectors';
import { selectAccountKey } from '../auth/authSelectors';
import { isNearEnd } from '../conversation/list/scrollPositions';
import { markedUnreadRooms } from '../conversation/store/markedUnreadRooms';
import { KV } from '../foundation/KV';
import type { RootState } from '../foundation/store/store';
import { isAppOverChats } from '../navigation/isAppOverChats';
import { isConversationCovered } from '../navigation/isConversationCovered';
import { isDndActive, selectOwnStatus } from '../people/status/statusSelectors';
import { isWindowWatched } from '../realtime/presence/userActivity';

/**
 * True when the chat is selected, and no other app, list or Ask AI is shown in its place. Stays true when one of the
 * chat's side panels, such as a thread, covers the chat.
 */
export function isRoomInFront(state: RootState, chatId: string | null | undefined): boolean {
  if (!chatId || state.navigation.selectedChatId !== chatId) return false;
  const isReplaced = isAppOverChats(state) || state.chatViews?.open || state.channels?.browse?.open;
  return !isReplaced && !(isConversationCovered(state) && selectAskAiDockShown(state));
}

/** True when the chat is selected and nothing covers it. */
export const isRoomShown = (state: RootState, chatId: string | null | undefined): boolean =>
  isRoomInFront(state, chatId) && !isConversationCovered(state);

/** True when the chat is visible and the window has the focus. */
export const isFocusedRoom = (state: RootState, chatId: string | null | undefined): boolean =>
  isRoomShown(state, chatId) && KV.isOnFocus;

/**
 * True when the user is probably looking at the chat: nothing covers it, the window has the focus, and the user was
 * active recently.
 */
export const isRoomWatched = (state: RootState, chatId: string | null | undefined): boolean =>
  isRoomShown(state, chatId) && isWindowWatched();

/** True when the window shows the chat's newest messages, even if the user isn't there. */
export function isShownAtEnd(state: RootState, chatId: string | null | undefined): boolean {
  const chat = state.chats.byId.get(chatId);
  // If the chat's newest messages are not loaded, the user can't see a new message yet, so it stays unread.
  const isBehind = chat?.isBottomScroll || chat?.isDirty;
  if (!isRoomShown(state, chatId) || isBehind || markedUnreadRooms.has(String(chat?.teamId))) return false;
  const box = document.getElementById('scrollbarchatitem');
  return !box || isNearEnd(box);
}

/** True when the user can see the chat's newest messages. A new message is then marked as read immediately. */
export const isReadingRoom = (state: RootState, chatId: string | null | undefined): boolean =>
  isRoomWatched(state, chatId) && isShownAtEnd(state, chatId);

export function isSelfDnd(state: RootState): boolean {
  if (isDndActive(selectOwnStatus(state))) return true;
  const self = state.peopleData.peopleById.get(state.auth.currentUserId);
  return Boolean(self?.isDnd || self?.customStatusData?.isDoNotDisturb);
}

export const accountKeyOfState = (state: RootState): string | null => (state.auth ? selectAccountKey(state) : null);
