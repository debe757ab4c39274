import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { selectCanPostIn } from '../../conversation/panel/chatPosting';
import { lateBound } from '../../foundation/lateBound';
import { markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { selectAccountKey, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showLossWarning } from '../../realtime/notices/showLossWarning';
import { refreshRoom } from '../../realtime/rooms/refreshRoom';
import type { ScheduledMessage } from '../../server/chatAdapters/records';
import { saveForLeftChat } from '../drafts/leftRooms';
import { ensureChat } from '../send/ensureChat';
import { returnTextToDraft } from '../send/returnTextToDraft';
import { pendingScheduled } from './pendingScheduled';

const placeOf = (roomId: number) => `room ${roomId}`;

/**
 * Tells the user that scheduled messages were not sent. If the user can no longer post in the chat, for example because
 * the channel is archived, the texts appear in the drafts view.
 */
const showNotSent =
  (chatId: string, roomId: number, items: readonly ScheduledMessage[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    dispatch(ensureChat(chatId, roomId));
    await dispatch(refreshRoom(roomId));
    if (!stillSignedIn()) return;
    const chat = getState().chats.byId.get(chatId);
    const words = items.map(({ body }) => body).join('\n\n');
    const isOpen = chat !== undefined && selectCanPostIn(getState(), chat);
    if (!chat) saveForLeftChat(getState(), chatId, words);
    else if (!isOpen) dispatch(returnTextToDraft({ chatId, html: markupToEditorHtml(words) }));
    const action = { label: 'chat_drafts', onClick: () => dispatch(lateBound.getChatsActions().openDraftsView()) };
    showLossWarning(chat?.name, 'chat_scheduled_not_sent', isOpen ? undefined : action);
  };

/**
 * Stores which messages are still scheduled, and tells the user if others have failed since the last check. `items`
 * comes from the server.
 */
export const updatePendingScheduled =
  (roomId: number, items: readonly ScheduledMessage[]): AppThunk =>
  (dispatch, getState) => {
    const account = selectAccountKey(getState()) ?? '';
    const known = pendingScheduled.read(account, placeOf(roomId));
    const chatId = known?.chatId ?? findChatByRoomId(getState(), roomId)?.id;
    if (!chatId) return;
    const ids = items.flatMap(({ id, status }) => (status === 'scheduled' || status === 'sending' ? id : []));
    pendingScheduled.keep(account, placeOf(roomId), ids.length > 0 ? { chatId, roomId, ids } : null);
    const failed = items.filter(({ id, status }) => status === 'failed' && known?.ids.includes(id));
    if (failed.length > 0) void dispatch(showNotSent(chatId, roomId, failed));
  };
