/*
 * Finds the chat of a clicked notification, selects it, brings the window to the front, and then
 * updates the badge and acknowledges the chat. The selection must come first, because the
 * acknowledgement applies to the chat that is selected at that moment.
 */
import { findChatByRoomId } from '../chats/store/findChatByRoomId';
import { sendFullAckOfSelectedChat } from '../conversation/reading/fullAck';
import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { lateBound } from '../foundation/lateBound';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { safeIpcSend } from './safeIpcSend';
import { setBadgeFromUnread } from './unreadBadge';

const TAG = '[tarnisRealtime notify focusRoomFromIpc]';

export function focusMainWindow(reason: string): void {
  if (isDesktopBuild) safeIpcSend('focus-main-window', reason);
}

interface Target {
  roomId?: string | number | null;
  chatId?: string | null;
  messageId?: string | null;
}

/** Opens the room of a clicked notification. */
export const focusRoomFromIpc =
  ({ roomId, chatId, messageId }: Target): AppThunk =>
  (dispatch, getState) => {
    try {
      // The room is looked up only when there is no chat ID. Number also accepts a room ID given
      // as text.
      const target = chatId || findChatByRoomId(getState(), Number(roomId))?.id;
      if (!target) {
        log.info(`${TAG} no matching chat for roomId=${roomId}`);
        return;
      }
      dispatch(lateBound.getNavigationActions().selectChatId(target, messageId ?? ''));
      focusMainWindow('notify:open-room');
      dispatch(setBadgeFromUnread());
      dispatch(sendFullAckOfSelectedChat());
    } catch (failure) {
      // The error stops here, and steps that were already carried out are not undone.
      log.error(TAG, (failure as Error)?.message);
    }
  };
