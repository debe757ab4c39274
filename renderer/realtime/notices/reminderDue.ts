/*
 * Turns a due reminder into a desktop notification. An event from the server goes through
 * reminderDue, which checks it, announces it to other features and passes it to showReminder.
 * Missed reminders enter at showReminder directly, so both ways share the check for do-not-disturb
 * and the mark that prevents a second showing.
 */
import { MINUTE_MS } from '../../../common/durations';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { decideSystemNotification } from '../../notifications/decideChatNotification';
import { notifyDesktop } from '../../notifications/notifyDesktop';
import { numberOrNull, type Payload, textOrEmpty, trimmedText } from '../../server/chatAdapters/valueRules';
import { announce } from '../featureHooks';
import { plainMessageText } from '../messages/plainMessageText';
import { safely } from '../safely';
import { openMessageOnClick } from './noticeParts';
import { markReminderShown } from './shownReminders';

/**
 * Turns a missing, unreadable or negative value into 0, which the code below treats as no ID. For
 * example, null and -3 both give 0.
 */
const idOf = (value: unknown) => Math.max(numberOrNull(value) ?? 0, 0);

/**
 * Milliseconds for which a reminder stays visible. This is long enough for a user who first has to wake and unlock the
 * computer.
 */
const SHOWN_FOR_MS = 10 * MINUTE_MS;

/**
 * `roomName` comes only with the event. Missed reminders lack it and take their title from the
 * chat.
 */
interface DueReminder {
  roomId: number;
  serverId: number;
  reminderId: number;
  roomName?: string;
  excerpt: string;
}

/** Shows a reminder. Does nothing during do-not-disturb, because the reminder is shown when do-not-disturb ends. */
export const showReminder =
  ({ roomId, serverId, reminderId, roomName, excerpt }: DueReminder): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const { reason, showToaster, playSound } = decideSystemNotification(state);
    const about = { reminderId, roomId, serverId };
    log.info('[tarnisRealtime/notify] reminder', { ...about, reason, showToaster, playSound });
    // Must come before the mark. A reminder that is held back stays unmarked, so isReminderMissed
    // can still find it later.
    if (!showToaster) return;
    markReminderShown(reminderId);
    const chat = findChatByRoomId(state, roomId);
    // A room without a known chat is treated as a group, because there is no other person whose ID
    // could serve as `peerId`.
    const isGroup = !chat || chat.isGroupChat;
    const label = translator.__('chat_reminder_notification_label');
    // The excerpt is empty for a message without text, such as a photo.
    const body = plainMessageText(state, roomId, { message: excerpt }) || translator.__('chat_sent_an_attachment');
    dispatch(
      notifyDesktop({
        title: roomName || chat?.name || label,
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
        closeAfterMs: SHOWN_FOR_MS,
        onClick: dispatch(openMessageOnClick('notify:reminder', roomId, serverId)),
      }),
    );
  };

/**
 * Drops an event without a usable room or message, since a click would have nothing to open. A
 * missing reminder ID is tolerated and announced as null.
 */
export const reminderDue = safely('reminderDue', (payload: Payload): AppThunk => {
  return (dispatch) => {
    const roomId = idOf(payload.room_id);
    const serverId = idOf(payload.message_id);
    const reminderId = idOf(payload.reminder_id);
    if (!roomId || !serverId) return;
    // Announced before showReminder decides, so other features learn of the reminder even during
    // do-not-disturb.
    dispatch(announce('reminderDue', { roomId, serverId, reminderId: reminderId || null }));
    const roomName = trimmedText(payload.room_name);
    dispatch(showReminder({ roomId, serverId, reminderId, roomName, excerpt: textOrEmpty(payload.excerpt) }));
  };
});
