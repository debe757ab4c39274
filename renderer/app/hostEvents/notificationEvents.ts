/*
 * Turns clicks, replies and read marks on notifications into store actions. Windows reports them
 * through one function that branches on `kind`, while macOS uses one handler per channel. Both
 * paths end the attention request, convert `isGroup` to a boolean and then share `open`,
 * `markRead` and `reply`. A reply marks the messages as read first and is then sent without being
 * awaited, and its text becomes a draft if the chat doesn't show it.
 */
import type { IpcHandler } from '../../../common/bridgeApi';
import { openMessageInRoom } from '../../chats/lifecycle/openMessageInRoom';
import { returnTextToDraft } from '../../composer/send/returnTextToDraft';
import { type QuotedMessage, type SendArguments, sendMessageAsync } from '../../composer/send/sendMessageAsync';
import { handleOpenFromOutside } from '../../foundation/inputGuard/openedFromOutside';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { store } from '../../foundation/store/store';
import { toChatId, toMessageId } from '../../foundation/utils/chatIds';
import { openRecordingFromNotification } from '../../recorder/openRecordingInApp';
import { stopAttentionRequest } from '../windowFocus';

/**
 * Ids can arrive as numbers or as text. `idOrNull` converts them where a number is required.
 */
type Id = string | number;

/**
 * Data of a notification that the user has clicked or replied to. After a reply, `msg` contains the text of the reply.
 */
interface NotificationRecord {
  /**
   * Forms the chat id together with `isGroup`, and replaces `teamId` in `open` if that is missing.
   */
  id?: Id;
  isGroup?: unknown;
  teamId?: Id;
  createdAt?: Id;
  messageId?: string;
  serverMessageId?: Id;
  /**
   * Used only by `open`, where it selects the path through `openMessageInRoom`. `serverMessageId`
   * is only passed on when marking as read.
   */
  openServerMessageId?: Id;
  isImportantMsg?: unknown;
  isReadReceiptMsg?: unknown;
  msg?: string;
  /**
   * This field and the other `replyMessage` fields describe the quoted message. They are ignored
   * unless `replyMessageCreatedAt` is a number other than 0.
   */
  replyMessageUserId?: Id;
  replyMessageCreatedAt?: Id;
  replyMessage?: unknown;
  replyMessageAckType?: unknown;
  replyMessageAttachment?: { id?: Id; name?: string; previewUrl?: string; contentType?: string } | null;
}

const { dispatch, getState } = store;
/** Looks up the chat actions at each call, because they don't exist until the chat's code has loaded. */
const chats = () => lateBound.getChatsActions();

/**
 * '12' becomes 12. Undefined, 0 and text that is not a number become null, so 0 is never a valid
 * id here.
 */
const idOrNull = (id: Id | undefined): number | null => Number(id) || null;

function quotedMessageOf(record: NotificationRecord): QuotedMessage | null {
  const createdAt = idOrNull(record.replyMessageCreatedAt);
  // The creation time decides whether there is a quote at all. Other missing fields only get empty
  // defaults.
  if (!createdAt) return null;
  const attachment = record.replyMessageAttachment;
  return {
    createdAt,
    userId: idOrNull(record.replyMessageUserId),
    message: String(record.replyMessage ?? ''),
    ackType: String(record.replyMessageAckType ?? ''),
    attachmentId: idOrNull(attachment?.id),
    attachmentName: attachment?.name ?? '',
    attachmentUrl: attachment?.previewUrl ?? '',
    contentType: attachment?.contentType ?? '',
  };
}

/**
 * Builds the message without sending it, so that `reply` can still read the text and the chat id
 * after a failed send.
 */
function replyMessageOf(
  record: NotificationRecord,
  isGroupChat: boolean,
  author: { id: Id; name: string },
): SendArguments {
  return {
    fromUserId: idOrNull(author.id),
    fromUserName: author.name,
    chatId: toChatId(record.id ?? '', isGroupChat),
    teamId: idOrNull(record.teamId),
    isGroupChat,
    message: record.msg ?? '',
    ackType: '',
    repliedMsg: quotedMessageOf(record),
  };
}

function open(record: NotificationRecord, isGroup: boolean): void {
  handleOpenFromOutside();
  const { id, teamId, createdAt, openServerMessageId } = record;
  // A truthy result means that the notification was about a recording and has been handled. This
  // must come first, because otherwise the id would be opened as a chat.
  if (dispatch(openRecordingFromNotification(id))) return;
  if (openServerMessageId) {
    void dispatch(openMessageInRoom({ roomId: teamId, messageId: openServerMessageId }));
    return;
  }
  if (!id) return;
  const roomId = teamId ?? id;
  // An id in the record wins. Otherwise it is built from the room and the time: with `id` 5, no
  // `teamId` and `createdAt` 100, it is `toMessageId(5, 100)`. Without a time it stays undefined,
  // and the chat opens without a target message.
  const messageId = record.messageId ?? (createdAt && roomId ? toMessageId(roomId, createdAt) : undefined);
  dispatch(chats().openChat(id, isGroup, messageId, roomId, createdAt));
}

/**
 * `source` only appears in the log, where it tells the platforms and actions apart.
 */
function markRead(source: string, record: NotificationRecord): void {
  const { teamId, messageId, serverMessageId, createdAt, isImportantMsg, isReadReceiptMsg } = record;
  log.info(`[${source}] markReadFromNotification`);
  dispatch(chats().sendFullAckMessage(teamId));
  dispatch(
    chats().markReadFromNotification({
      teamId,
      messageId,
      serverMessageId,
      createdAt,
      isImportantMsg,
      isReadReceiptMsg,
    }),
  );
}

async function reply(record: NotificationRecord, isGroup: boolean): Promise<void> {
  const { currentUserId: id, currentUserName: name } = getState().auth;
  const message = replyMessageOf(record, isGroup, { id, name });
  // A truthy result means that the chat shows the message, so a draft would duplicate the text.
  // Without a chat id there is no chat that could hold a draft.
  const isShown = await dispatch(sendMessageAsync(message));
  if (isShown || !message.chatId) return;
  // The reply could not be sent, and the notification that contained it is closed. The text is therefore kept as a
  // draft in the chat.
  dispatch(returnTextToDraft({ chatId: message.chatId, html: markupToEditorHtml(message.message) }));
}

/**
 * Handles a click, a reply or "Mark as read" in a notification on Windows, where a separate program shows the
 * notifications.
 */
export function onNotificationExeData(kind: unknown, record: NotificationRecord = {}): void {
  // The flag can arrive as text. 'TRUE', 'True' and true count as a group, while 'False' and
  // undefined don't.
  const isGroup = String(record?.isGroup).toUpperCase() === 'TRUE';
  stopAttentionRequest();
  // An unknown `kind` only ends the attention request.
  if (kind === 'OPENCHAT') open(record, isGroup);
  else if (kind === 'REPLY') {
    markRead('notificationExeData REPLY', record);
    void reply(record, isGroup);
  } else if (kind === 'MARK-AS-READ') markRead('notificationExeData MARK-AS-READ', record);
}

/**
 * The keys are channel names, which `registerAppIpcListeners` adds to its own handlers. `isGroup`
 * is converted by truthiness here, so it must be a real boolean or absent: the text 'False' would
 * count as true.
 */
export const macNotificationHandlers: Record<string, IpcHandler> = {
  'click-mac-notification'(record: NotificationRecord) {
    stopAttentionRequest();
    open(record, Boolean(record.isGroup));
  },
  'reply-mac-notification'(record: NotificationRecord) {
    stopAttentionRequest();
    markRead('reply-mac-notification', record);
    void reply(record, Boolean(record.isGroup));
  },
  'mark-as-read-mac-notification'(record: NotificationRecord) {
    stopAttentionRequest();
    markRead('mark-as-read-mac-notification', record);
  },
};
