import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { decideSystemNotification } from '../../notifications/decideChatNotification';
import { notifyDesktop } from '../../notifications/notifyDesktop';
import { numberOrNull, type Payload, textOrEmpty, trimmedText } from '../../server/chatAdapters/valueRules';
import { announce } from '../featureHooks';
import { safely } from '../safely';
import { openMessageOnClick } from './noticeParts';

const idOf = (value: unknown) => Math.max(numberOrNull(value) ?? 0, 0);

/** The person asked to be reminded of a message. */
export const reminderDue = safely('reminderDue', (payload: Payload): AppThunk => {
  return (dispatch, getState) => {
    const roomId = idOf(payload.room_id);
    const serverId = idOf(payload.message_id);
    const reminderId = idOf(payload.reminder_id);
    if (!roomId || !serverId) return;
    dispatch(announce('reminderDue', { roomId, serverId, reminderId: reminderId || null }));

    const state = getState();
    const { reason, showToaster, playSound } = decideSystemNotification(state);
    const about = { reminderId, roomId, serverId };
    log.info('[tarnisRealtime/notify] reminder', { ...about, reason, showToaster, playSound });
    if (!showToaster) return;
    const chat = findChatByRoomId(state, roomId);
    const isGroup = !chat || chat.isGroupChat;
    const label = translator.__('chat_reminder_notification_label');
    const body = textOrEmpty(payload.excerpt);
    dispatch(
      notifyDesktop({
        title: trimmedText(payload.room_name) || chat?.name || label,
        subtitle: label,
        senderName: label,
        body,
        bodyOnly: body,
        roomId,
        playSound,
        isGroup,
        peerId: isGroup ? roomId : (chat.userId ?? roomId),
        serverMessageId: serverId,
        openServerMessageId: serverId,
        enableReply: false,
        markAsRead: false,
        onClick: dispatch(openMessageOnClick('notify:reminder', roomId, serverId)),
      }),
    );
  };
});
