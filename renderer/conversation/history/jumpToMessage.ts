import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findLoadedMessageKey, serverIdOfKey } from '../../chats/store/messageKeys';
import { log } from '../../foundation/log/log';
import { findMessageKeyByServerId } from '../../foundation/messageText/findMessageKeyByServerId';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { unloadMessages } from '../store/messageUpdates';
import { bringMessageIntoView } from './bringMessageIntoView';
import { cachedMessagesAround } from './cachedMessagesAround';
import { loadHistory } from './loadHistory';
import { hasNewerHere, shownRange } from './loadPageIntoChat';
import { parseMessages } from './parseMessages';
import { reloadHistory } from './reloadHistory';
import { showMessageNotFound } from './showMessageNotFound';

/** Milliseconds to wait before scrolling to a newly loaded message, until its row is drawn. */
const DRAWN_AFTER_MS = 50;

const bringNewIntoView = (key: string) => setTimeout(() => bringMessageIntoView(key), DRAWN_AFTER_MS);

/** False when the user has opened another chat while the message was loading. */
const isOpen = ({ navigation }: RootState, chatId: string) => navigation.selectedChatId === chatId;

const loadedKey = ({ chats }: RootState, chatId: string, key: string) =>
  findLoadedMessageKey(chats.byId.get(chatId)?.messageIds, key);

/**
 * Shows the cached messages around the message to which the user jumps, and then loads their current versions from the
 * server.
 */
const showFromCache =
  (chatId: string, key: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const messages = await cachedMessagesAround(chatId, key);
    const chat = getState().chats.byId.get(chatId);
    if (messages.length === 0 || !chat) return;
    const { isGroupChat, teamId, userId, messageIds } = chat;
    const { byId } = getState().messages;
    const { highest: highestBefore } = shownRange(getState(), chat);
    const unsent = messageIds.filter((shown) => byId.has(shown) && !byId.get(shown)?.serverId);
    const list = { messages, chatId, isGroupChat, teamId: (isGroupChat ? teamId : userId) ?? 0 };
    dispatch(parseMessages(list, false, unsent, false, '', true));
    const shown = getState().chats.byId.get(chatId) ?? chat;
    dispatch(unloadMessages(messageIds.filter((left) => !shown.messageIds.includes(left))));
    const { highest } = shownRange(getState(), shown);
    const isBottomScroll = hasNewerHere(chat, highestBefore, highest);
    dispatch(updateChat({ id: chatId, isTopScroll: true, isBottomScroll }));
    dispatch(reloadHistory(chatId, { beforeId: highest + 1 })).catch(() => {});
  };

/**
 * Scrolls to a message of the open chat, and loads the message first if necessary. The last part of the key, the server
 * ID, may be missing.
 */
export const jumpToMessageInChat =
  (chatId: string, key: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    try {
      const chat = getState().chats.byId.get(chatId);
      if (!chat) return;
      const loaded = loadedKey(getState(), chatId, key);
      if (loaded) {
        bringMessageIntoView(loaded);
        return;
      }
      const { repliedMessageIdsNotFound: notFound = [] } = chat;
      if (notFound.includes(key)) {
        showMessageNotFound();
        return;
      }
      await dispatch(showFromCache(chatId, key));
      if (!isOpen(getState(), chatId)) return;
      let isLoaded = true;
      if (!loadedKey(getState(), chatId, key)) {
        const aroundServerId = serverIdOfKey(key) ?? undefined;
        const place = aroundServerId ? 'around' : 'newest';
        isLoaded = await dispatch(loadHistory({ chatId, place, aroundServerId, notificationId: key }));
        if (!isOpen(getState(), chatId)) return;
      }
      const found = loadedKey(getState(), chatId, key);
      if (found) {
        bringNewIntoView(found);
        return;
      }
      // If the request has failed, the message may still exist. It counts as deleted only if the response doesn't
      // contain it.
      if (isLoaded) dispatch(updateChat({ id: chatId, repliedMessageIdsNotFound: [...notFound, key] }));
      showMessageNotFound(isLoaded);
    } catch (failure) {
      log.error('[chats Actions]: jumpToMessageInChat ', (failure as Error)?.stack);
    }
  };

/** Like `jumpToMessageInChat`, but finds the message by its server ID. */
export const jumpToServerMessageInChat =
  (chatId: string, serverId: number | string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    try {
      const aroundServerId = Number(serverId);
      if (!Number.isFinite(aroundServerId)) return;
      const find = () => findMessageKeyByServerId(getState(), chatId, aroundServerId);
      const loaded = find();
      if (loaded || !getState().chats.byId.has(chatId)) {
        if (loaded) bringMessageIntoView(loaded);
        return;
      }
      const isLoaded = await dispatch(loadHistory({ chatId, place: 'around', aroundServerId }));
      if (!isOpen(getState(), chatId)) return;
      const found = find();
      if (found) bringNewIntoView(found);
      else showMessageNotFound(isLoaded);
    } catch (failure) {
      log.error('[chats Actions]: jumpToServerMessageInChat ', (failure as Error)?.stack);
    }
  };
