import { selectChatAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { awaitView } from '../../foundation/inputGuard/intendedTextField';
import { log } from '../../foundation/log/log';
import { findMessageKeyByServerId } from '../../foundation/messageText/findMessageKeyByServerId';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { createViewOpener } from '../../navigation/createViewOpener';
import { openChatAt, selectChatId } from '../../navigation/selectChatId';
import type { Chat } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { closeThreadPanel, openThreadPanel } from '../../threads/openThreadPanel';
import { selectThreadPanel } from '../../threads/threadsSelectors';
import { showMessageNotFound } from '../history/showMessageNotFound';
import { hasNewest } from '../reading/hasNewest';

type OpenResult = 'opened' | 'room_not_in_list' | 'message_not_found' | 'failed';

interface MessagePlace {
  roomId: number;
  messageId?: number | null;
  logTag: string;
  /** True to log no warning when the room isn't in the chat list, because the caller handles this case. */
  quietIfUnlisted?: boolean;
  threadRootId?: number | null;
}

/**
 * Opens the thread of a reply that the conversation itself doesn't show. Resolves to false when there is no such reply,
 * or when its thread can't be loaded.
 */
const openInThread =
  (chat: Chat, messageServerId: number): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (!isChannelChat(chat)) return false;
    const place = { chatId: chat.id, roomId: chat.teamId, messageServerId, highlightServerId: messageServerId };
    await dispatch(openThreadPanel(place));
    const isOpened = selectThreadPanel(getState())?.status === 'ready';
    if (!isOpened) dispatch(closeThreadPanel());
    return isOpened;
  };

/** Opens a chat at a message. If the message is a reply that is shown only in its thread, also opens the thread. */
const land =
  ({ roomId, messageId, logTag, quietIfUnlisted }: MessagePlace): AppThunk<Promise<OpenResult | 'opened_in_thread'>> =>
  async (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), roomId);
    // Rooms may still be stored on this device when the user no longer has access to the chat.
    if (!chat || !selectChatAppAccessible(getState())) {
      if (!quietIfUnlisted) log.warn(logTag, `room not in chat store; roomId=${roomId}`);
      return 'room_not_in_list';
    }
    const find = () => findMessageKeyByServerId(getState(), chat.id, messageId);
    const opening = dispatch(openChatAt(chat.id, find() ?? '', messageId));
    const bringUp = createViewOpener(getState);
    const isLoaded = await opening;
    if (!messageId || find()) return 'opened';
    if (!isLoaded) {
      showMessageNotFound(false);
      return 'message_not_found';
    }
    const openThere = () => {
      // The conversation can't scroll to the reply. If it shows its end instead, all unread messages count as read, and
      // users would miss them. So `selectChatId` scrolls to the first one.
      if (hasNewest(getState(), findChatByRoomId(getState(), roomId) ?? chat)) dispatch(selectChatId(chat.id));
      return dispatch(openInThread(chat, messageId));
    };
    if ((await bringUp(translator.__('chat_thread'), openThere)) !== false) return 'opened_in_thread';
    log.warn(logTag, `message not found after around-window fetch; roomId=${roomId} messageId=${messageId}`);
    showMessageNotFound();
    return 'message_not_found';
  };

const openThread =
  ({ roomId, messageId, logTag }: MessagePlace, rootServerId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), roomId);
    const highlightServerId = messageId === rootServerId ? null : messageId;
    const isOpen = selectThreadPanel(getState())?.rootServerId === rootServerId;
    if (!chat || !isChannelChat(chat) || (isOpen && !highlightServerId)) return;
    try {
      await dispatch(openThreadPanel({ chatId: chat.id, roomId, messageServerId: rootServerId, highlightServerId }));
    } catch (failure) {
      log.warn(logTag, 'open thread failed', failure);
    }
  };

/**
 * Opens a room that is in the chat list. With `messageId`, scrolls to this message. With `threadRootId`, also opens
 * this thread.
 */
export const openRoomAtMessage =
  (place: MessagePlace): AppThunk<Promise<OpenResult>> =>
  async (dispatch, getState) => {
    try {
      const landing = dispatch(land(place));
      // The thread opens only after the chat's messages were loaded. If the user is typing by then, `bringUp` offers
      // the thread instead of opening it.
      const bringUp = createViewOpener(getState);
      const { threadRootId } = place;
      // The user may already type a reply before the thread is open. `awaitView` keeps this text out of the chat's
      // composer.
      const result = await (threadRootId ? awaitView(landing) : landing);
      if (result === 'opened' && threadRootId) {
        await bringUp(translator.__('chat_thread'), () => dispatch(openThread(place, threadRootId)));
      }
      return result === 'opened_in_thread' ? 'opened' : result;
    } catch (failure) {
      log.warn(place.logTag, 'open room/message failed', failure);
      return 'failed';
    }
  };
