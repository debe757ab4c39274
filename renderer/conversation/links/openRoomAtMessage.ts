import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import { findMessageKeyByServerId } from '../../foundation/messageText/findMessageKeyByServerId';
import type { AppThunk } from '../../foundation/store/store';
import { openChatAt } from '../../navigation/selectChatId';
import type { Chat } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomTests';
import { closeThreadPanel, openThreadPanel } from '../../threads/openThreadPanel';
import { selectThreadPanel } from '../../threads/threadsSelectors';
import { tellMessageNotFound } from '../history/tellMessageNotFound';

export type OpenResult = 'opened' | 'room_not_in_list' | 'message_not_found' | 'failed';

export interface MessagePlace {
  roomId: number;
  messageId?: number | null;
  logTag: string;
  /** The caller goes on when the room isn't listed. */
  quietIfUnlisted?: boolean;
  threadRootId?: number | null;
}

/** A reply may stand in its thread alone. */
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

const land =
  ({ roomId, messageId, logTag, quietIfUnlisted }: MessagePlace): AppThunk<Promise<OpenResult>> =>
  async (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), roomId);
    if (!chat) {
      if (!quietIfUnlisted) log.warn(logTag, `room not in chat store; roomId=${roomId}`);
      return 'room_not_in_list';
    }
    const find = () => findMessageKeyByServerId(getState(), chat.id, messageId);
    await dispatch(openChatAt(chat.id, find() ?? '', messageId));
    if (!messageId || find()) return 'opened';
    // Why its surroundings could not be read has been told already; the message may be there all the same.
    if (getState().chats.byId.get(chat.id)?.historyLoadError != null) return 'message_not_found';
    if (await dispatch(openInThread(chat, messageId))) return 'opened';
    log.warn(logTag, `message not found after around-window fetch; roomId=${roomId} messageId=${messageId}`);
    tellMessageNotFound();
    return 'message_not_found';
  };

const openThread =
  ({ roomId, messageId, logTag }: MessagePlace, rootServerId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), roomId);
    if (!chat || !isChannelChat(chat) || selectThreadPanel(getState())?.rootServerId === rootServerId) return;
    const highlightServerId = messageId === rootServerId ? null : messageId;
    try {
      await dispatch(openThreadPanel({ chatId: chat.id, roomId, messageServerId: rootServerId, highlightServerId }));
    } catch (failure) {
      log.warn(logTag, 'open thread failed', failure);
    }
  };

/** Opens a room of the chat list, at one of its messages when that is given, and the thread that a link names. */
export const openRoomAtMessage =
  (place: MessagePlace): AppThunk<Promise<OpenResult>> =>
  async (dispatch) => {
    try {
      const result = await dispatch(land(place));
      if (result === 'opened' && place.threadRootId) await dispatch(openThread(place, place.threadRootId));
      return result;
    } catch (failure) {
      log.warn(place.logTag, 'open room/message failed', failure);
      return 'failed';
    }
  };
