import { selectAskAiDockShown } from '../askAi/dock/dockSelectors';
import { selectAccountKey } from '../auth/authSelectors';
import { isNearEnd } from '../conversation/list/scrollPlaces';
import { heldRooms } from '../conversation/store/heldRooms';
import { KV } from '../foundation/KV';
import type { RootState } from '../foundation/store/store';
import { isAppOverChats } from '../navigation/isAppOverChats';
import { isConversationCovered } from '../navigation/isConversationCovered';
import { isDndActive, selectOwnStatus } from '../people/status/statusSelectors';
import { isWindowWatched } from '../realtime/presence/personThere';

/** The window shows this chat, or a panel of its own that covers it. */
export function isRoomInFront(state: RootState, chatId: string | null | undefined): boolean {
  if (!chatId || state.navigation.selectedChatId !== chatId) return false;
  const isReplaced = isAppOverChats(state) || state.chatViews?.open || state.channels?.browse?.open;
  return !isReplaced && !(isConversationCovered(state) && selectAskAiDockShown(state));
}

/** The window shows this chat. One that is selected stays so while something else covers it. */
export const isRoomShown = (state: RootState, chatId: string | null | undefined): boolean =>
  isRoomInFront(state, chatId) && !isConversationCovered(state);

/** The window with this chat has the focus. */
export const isFocusedRoom = (state: RootState, chatId: string | null | undefined): boolean =>
  isRoomShown(state, chatId) && KV.isOnFocus;

/** The person has this chat before their eyes. */
export const isRoomWatched = (state: RootState, chatId: string | null | undefined): boolean =>
  isRoomShown(state, chatId) && isWindowWatched();

/** What comes into this chat is read at once: the person has its newest messages before their eyes. */
export function isReadingRoom(state: RootState, chatId: string | null | undefined): boolean {
  const chat = state.chats.byId.get(chatId);
  // What comes in isn't shown where the messages before it are missing, or could not be read.
  const isBehind = chat?.isBottomScroll || chat?.isDirty;
  if (!isRoomWatched(state, chatId) || isBehind || heldRooms.has(String(chat?.teamId))) return false;
  const box = document.getElementById('scrollbarchatitem');
  return !box || isNearEnd(box);
}

export function isSelfDnd(state: RootState): boolean {
  if (isDndActive(selectOwnStatus(state))) return true;
  const self = state.peopleData.peopleById.get(state.auth.currentUserId);
  return Boolean(self?.isDnd || self?.customStatusData?.isDoNotDisturb);
}

export const accountKeyOfState = (state: RootState): string | null => (state.auth ? selectAccountKey(state) : null);
