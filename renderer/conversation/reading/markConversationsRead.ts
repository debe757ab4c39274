import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { setBadgeFromUnread } from '../../notifications/unreadBadge';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';

export const markAllConvsAsRead = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  try {
    const answer = await chatService.markAllRoomsRead(getState().auth.sessionId);
    if (!stillSignedIn()) return;
    const rooms = Array.isArray(answer?.room_ids) ? answer.room_ids : [];
    for (const room of rooms) {
      const id = findChatByRoomId(getState(), room)?.id;
      if (!id) continue;
      const read = { unreadCount: 0, isUnread: false, hasSelfMention: false };
      setChatOverlay(id, read);
      dispatch(updateChat({ id, ...read, isFullAckReceived: true, hasReplyToMe: false }));
    }
    dispatch(setBadgeFromUnread());
  } catch (failure) {
    log.error('[chats Actions]: markAllConvsAsRead ', failure);
    if (stillSignedIn()) dispatch(handleCommonErr(failure, '[chat panel markAllConvsAsRead]'));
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
