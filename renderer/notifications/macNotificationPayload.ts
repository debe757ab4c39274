import { desanitize } from '../foundation/messageText/htmlEntities';
import { translator } from '../foundation/text/translator';
import { type NotificationRequest, quoteOf } from './notificationRecords';

/**
 * Returns the data from which the host shows a notification on macOS. The host sends this data back when the user
 * clicks the notification or replies to it.
 */
export function macNotificationPayloadOf(request: NotificationRequest, icon: string | null) {
  const { subtitle, markAsRead = true, isImportantMsg = false, openServerMessageId } = request;
  const readButton = { type: 'button', text: translator.__('mark_as_read'), id: 'mark-as-read' };
  return {
    title: desanitize(request.title ?? ''),
    ...(subtitle ? { subtitle: desanitize(subtitle) } : {}),
    body: desanitize(request.body ?? ''),
    markAsRead,
    icon,
    teamId: request.teamId ?? '',
    isGroup: request.isGroup ?? false,
    id: request.id ?? '',
    hasImpMsg: isImportantMsg,
    isImportantMsg,
    isReadReceiptMsg: request.isReadReceiptMsg ?? false,
    createdAt: request.createdAt ?? '',
    messageId: request.messageId,
    serverMessageId: request.serverMessageId,
    ...(openServerMessageId ? { openServerMessageId } : {}),
    hasReply: request.enableReply ?? true,
    replyPlaceholder: translator.__('type_message_here'),
    timeoutType: 'default',
    actions: markAsRead ? [readButton] : [],
    silent: request.silent === true,
    ...quoteOf(request),
  };
}
