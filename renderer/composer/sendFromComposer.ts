import { translator } from '../foundation/text/translator';
import { MEGABYTE } from '../foundation/utils/fileSizes';
import { dismissToasts, showToast, TOAST_MS } from '../foundation/utils/showToast';
import type { Message } from '../server/chatAdapters/records';
import type { SendBar } from './SendBar';
import type { QuotedMessage } from './send/SendArguments';

/** The server's letters for the types of users to whom `videoFileUploadLimit` applies. */
const limitedTypes = ['B', 'G'];

/**
 * True when a video is larger than `videoFileUploadLimit`, which applies only to some types of users. The user is told,
 * and keeps the draft.
 */
export function refusesFiles({ props }: Pick<SendBar, 'props'>): boolean {
  const { chat, currentUser, videoFileUploadLimit: limit = 0 } = props;
  const files = (chat?.multimediaMessageBody ?? []).map(({ fileObj }) => fileObj);
  const isLimited = limit > 0 && limitedTypes.includes(currentUser?.type ?? '');
  if (!isLimited || !files.some(({ type, size }) => type.startsWith('video/') && size > limit)) return false;
  dismissToasts();
  const text = translator.__('video_file_size_error').replace('$size', `${limit / MEGABYTE} MB`);
  showToast(text, 'error', { autoClose: TOAST_MS });
  return true;
}

function quote(reply: Message | null): QuotedMessage | null {
  if (!reply) return null;
  const { userId, createdAt, message, attachment } = reply;
  const isAcked = reply.isReadReceipt ? 'R' : '';
  return {
    userId,
    createdAt,
    message,
    ackType: reply.isImportant ? 'T' : isAcked,
    attachmentId: attachment.id,
    attachmentName: attachment.name ?? '',
    attachmentUrl: attachment.previewUrl ?? '',
    contentType: attachment.contentType ?? '',
  };
}

interface Sending {
  isGif?: boolean;
  awaitedMention?: string;
  /**
   * True when the user has opened another chat since pressing Enter. The history and settings of the newly opened chat
   * must not change.
   */
  isLeft?: boolean;
}

/**
 * Sends `message` with the files and the quoted message of the draft. For a GIF, `message` is its URL, and the draft
 * stays.
 */
export function sendFromComposer({ props }: Pick<SendBar, 'props'>, message: string, sending: Sending = {}): void {
  const { isGif = false, awaitedMention, isLeft = false } = sending;
  const { chat, currentUser, isImportantMsg, isReadReceipt, composerBackup } = props;
  if (!chat) return;
  const { id: chatId, teamId, isGroupChat, replyMessageBody: reply } = chat;
  const ackType = isImportantMsg ? 'T' : isReadReceipt ? 'R' : '';
  const backup = ackType === 'T' ? composerBackup : null;
  void props.sendWritten({
    fromUserId: currentUser?.id,
    fromUserName: currentUser?.name,
    chatId,
    teamId,
    isGroupChat,
    message: message.trim(),
    awaitedMention,
    items: isGif ? [] : chat.multimediaMessageBody,
    reply: isGif ? null : reply,
    repliedMsg: isGif ? null : quote(reply),
    parentMessageId: reply?.serverId ?? null,
    msgSubType: isGif ? 'GIF' : null,
    ackType,
    ...(backup?.person && { escalateToUserId: backup.person.id, escalateAfterMinutes: backup.minutes, backup }),
  });
  if (!isGif) props.clearDraft(chatId);
  if (isLeft) return;
  // The Important and read receipt options apply to a single message, so they are switched off for the next one.
  if (isImportantMsg) props.toggleIsImpMsg(false);
  if (isReadReceipt) props.toggleIsReadReceipt(false);
  // If the chat shows older messages, the latest ones must be loaded, because the new message belongs below them.
  if (chat.isBottomScroll) void props.refreshChatHistory();
}
