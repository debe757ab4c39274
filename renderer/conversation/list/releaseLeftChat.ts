import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { lateBound } from '../../foundation/lateBound';
import { atSessionEnd, startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { unloadMessages } from '../store/messageUpdates';
import { leftPlaceOf } from './leftPlaces';

/** The messages of so many chats stay loaded, for the person goes back to them. */
const CHATS = 50;
/** How many messages of each chat stay, unless the person was reading older ones. */
const MESSAGES = 200;
const REST_MS = 1000;

/** The chat that was left last comes first. */
let left: string[] = [];
atSessionEnd(() => {
  left = [];
});

/** Lets so many of a chat's oldest messages go. They are read again when somebody scrolls there. */
export const releaseOldest =
  (chatId: string, count: number): AppThunk =>
  (dispatch, getState) => {
    const { chats, messages, modals } = getState();
    // What is being edited is still there when the person goes back to it.
    if (modals.editMessageModal.editMessageData?.chatId === chatId) return;
    const keys = chats.byId.get(chatId)?.messageIds ?? [];
    // Nobody else has what was never sent.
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
    const isLeftAtEnd = navigation.selectedChatId !== chatId && leftPlaceOf(chatId) === 'end';
    if (isLeftAtEnd && count > 0) dispatch(releaseOldest(chatId, count));
  };

/** Gives the memory of what is hardly read again back, once the next chat is there. */
export const releaseLeftChat =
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
