import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { redactForLog } from '../redactForLog';
import { getMainWindow, sendToRenderer } from '../startup/hostState';
import { setCompanionPipe } from './companionPipe';
import { armRestartTimer } from './companionWatch';
import { isForPreviousUser, isReminderMarkAsRead, lookupRecentToast, type ToastMessage } from './recentToasts';

type CompanionMessage = Record<string, unknown> & ToastMessage & { TYPE?: string };

const replyFields = [
  'replyMessageUserId',
  'replyMessageCreatedAt',
  'replyMessage',
  'replyMessageAckType',
  'replyMessageAttachment',
];

function sendToPage(kind: string, record: object): void {
  if (!getMainWindow()) throw new Error('There is no main window.');
  sendToRenderer('notificationExeData', kind, record);
}

/** Returns data about the message to which the user has replied, from the `METADATA` of the toast. */
function repliedTo(metadata: unknown): Record<string, unknown> {
  if (metadata == null) return {};
  try {
    const record = JSON.parse(String(metadata));
    return Object.fromEntries(replyFields.map((field) => [field, record[field]]));
  } catch (error) {
    hostLog.error(`[checkNotiData] METADATA parse error: ${stackOf(error)}`);
    return {};
  }
}

const chatOf = (message: CompanionMessage) => ({
  id: message.ID,
  isGroup: message.ISGROUP,
  teamId: message.CONVERSATIONID,
  createdAt: message.CREATEDAT,
});

const flagsOf = (message: CompanionMessage) => ({
  isImportantMsg: message.ISIMPORTANTMSG,
  isReadReceiptMsg: message.ISREADRECEIPTMSG,
});

const reactions: Record<string, (message: CompanionMessage) => void> = {
  PING(message) {
    armRestartTimer();
    setCompanionPipe(message.NOTIFICATIONSERVERNAME);
  },
  OPENCHAT(message) {
    hostLog.info('--------------------OPENCHAT');
    const recent = lookupRecentToast(message.ID, message.ISGROUP);
    sendToPage('OPENCHAT', {
      id: message.ID,
      isGroup: message.ISGROUP,
      teamId: message.CONVERSATIONID ?? recent.teamId,
      createdAt: message.CREATEDAT ?? recent.createdAt,
      openServerMessageId: recent.openServerMessageId,
    });
    showMainWindow('notification-exe:open-chat');
  },
  REPLY(message) {
    sendToPage('REPLY', {
      ...chatOf(message),
      msg: message.MESSAGE,
      ...flagsOf(message),
      notificationText: message.NOTIFICATIONTEXT,
      ...repliedTo(message.METADATA),
    });
  },
  MAR(message) {
    if (isReminderMarkAsRead(message)) {
      hostLog.info('[main/notificationBridge] Mark As Read on a reminder toast — ignored');
      return;
    }
    sendToPage('MARK-AS-READ', { ...chatOf(message), ...flagsOf(message) });
  },
};

/**
 * Handles a message from the notification companion, the program that shows toasts on Windows, for example after a
 * click on a toast.
 */
export function handleNotificationPipeMessage(text: string): void {
  try {
    const message: CompanionMessage = JSON.parse(text.trim());
    hostLog.info(`[main/notificationBridge] RECEIVED:- ${redactForLog(text)}`);
    const { TYPE = '' } = message;
    // Ignores messages about an earlier user's toasts, but not pings, which aren't about a toast.
    if (TYPE !== 'PING' && isForPreviousUser(message)) {
      hostLog.warn('[main/notificationBridge] a toast of somebody who has signed out — ignored');
      return;
    }
    if (Object.hasOwn(reactions, TYPE)) reactions[TYPE]?.(message);
  } catch (error) {
    hostLog.error(`[checkNotiData] : ${stackOf(error)}`);
  }
}
