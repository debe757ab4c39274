import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { lateBound } from '../../foundation/lateBound';
import { atSessionEnd, startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { unloadMessages } from '../store/messageUpdates';
import { savedScrollPosition } from './savedScrollPositions';

/** Number of previously open chats whose messages stay loaded. */
const CHATS = 50;
/**
 * Number of messages that stay loaded in a chat that is no longer open. If the user was reading older ones, all stay.
 */
const MESSAGES = 200;
const REST_MS = 1000;

/** IDs of the previously open chats, the latest first. */
let left: string[] = [];
atSessionEnd(() => {
  left = [];
});

/** Unloads the given number of oldest messages. They are loaded again when the user scrolls up. */
export const releaseOldest =
  (chatId: string, count: number): AppThunk =>
  (dispatch, getState) => {
    const { chats, messages, modals } = getState();
    // While a message of the chat is being edited, nothing is unloaded, because that message must still exist when the
    // user returns.
    if (modals.editMessageModal.editMessageData?.chatId === chatId) return;
    const keys = chats.byId.get(chatId)?.messageIds ?? [];
    // Unsent messages exist only on this device, so they are not unloaded.
    const released = new Set(keys.slice(0, count).filter((key) => messages.byId.get(key)?.serverId));
    if (released.size === 0) return;
    dispatch(updateChat({ id: chatId, messageIds: keys.filter((key) => !released.has(key)), isTopScroll: true }));
    dispatch(unloadMessages([...released]));
  };

const releaseOlderMessages =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const { chats, navigation } = getState();
    const count = (chats.byId.get(chatId)?.messageIds.length ?? 0) - MESSAGES;
    const isLeftAtEnd = navigation.selectedChatId !== chatId && savedScrollPosition(chatId) === 'end';
    if (isLeftAtEnd && count > 0) dispatch(releaseOldest(chatId, count));
  };

/** Frees the memory of a chat that is no longer open. Waits a little, so that the next chat opens without delay. */
export const unloadClosedChat =
  (chatId: string): AppThunk =>
  (dispatch) => {
    const name = `left chat ${chatId}`;
    stopSessionTimer(name);
    startSessionTimer(name, REST_MS, () => {
      left = [chatId, ...left.filter((id) => id !== chatId)];
      for (const id of left.splice(CHATS)) dispatch(lateBound.getChatsActions().deleteChatAndMessageFromStore(id));
      dispatch(releaseOlderMessages(chatId));
    });
  };
