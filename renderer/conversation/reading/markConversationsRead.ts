import { readChatOverlay } from '../../chats/store/chatOverlay';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { showRead } from '../../chats/store/unreadState';
import { log } from '../../foundation/log/log';
import { askedNow } from '../../foundation/session/ChangeLog';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { heldRooms } from '../store/heldRooms';

export const markAllConvsAsRead = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  const asked = askedNow();
  // Those that were left unread are meant too, also while the server is still being told of that.
  const held = [...heldRooms];
  heldRooms.clear();
  try {
    const answer = await chatService.markAllRoomsRead(getState().auth.sessionId);
    if (!stillSignedIn()) return;
    const rooms = Array.isArray(answer?.room_ids) ? answer.room_ids : [];
    for (const room of rooms) {
      const id = findChatByRoomId(getState(), room)?.id;
      // What has come since the person asked is unread.
      if (id && !readChatOverlay(id, asked)?.isUnread) dispatch(showRead(id));
    }
  } catch (failure) {
    log.error('[chats Actions]: markAllConvsAsRead ', failure);
    if (!stillSignedIn()) return;
    for (const room of held) heldRooms.add(room);
    dispatch(handleCommonErr(failure, '[chat panel markAllConvsAsRead]'));
  }
};

/** The server tells of the new count, which then shows in the list. */
export const markSingleConvAsRead = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  const { chats, navigation, auth } = getState();
  const roomId = chats.byId.get(navigation.selectedChatId)?.teamId;
  if (!roomId) return;
  try {
    await chatService.markRead(auth.sessionId, roomId);
    showToast('mark_con_as_read_success_message', 'success');
  } catch (failure) {
    log.error('[chats Actions]: markSingleConvAsRead ', failure);
  }
};
