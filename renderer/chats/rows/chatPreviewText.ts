import { cutLine } from '../../../common/cutText';
import { GIF_PATTERN } from '../../foundation/messageText/gifLinks';
import { desanitize } from '../../foundation/messageText/htmlEntities';
import type { Table } from '../../foundation/store/Table';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { Chat, Message } from '../../server/chatAdapters/records';

/** Returns the second line of a chat's row: a draft, or else the latest message. */
export function chatPreviewText(chat: Chat, messagesById: Table<Message>, userId: number | string): string {
  const draft = chat.writtenPreview || chat.draftPreview;
  if (draft) return fillTemplate('chat_draft_preview', { text: cutLine(draft) });
  const last = messagesById.get(chat.messageIds.at(-1) ?? chat.lastMsgId);
  const isNewest = Number(last?.createdAt) >= chat.lastMsgCreatedAt;
  if (last?.isSendFailed && isNewest) return translator.__('send_failed');
  // Hides a message whose sender asked for a read receipt. Otherwise, the user could read it here without the sender
  // being told.
  const isWithheld = last?.isReadReceipt && !last.markAsAcked && String(last.userId) !== String(userId);
  if (isWithheld) return translator.__('sender_message_notified_read');
  return cutLine(desanitize(chat.lastMsgPreview ?? '').replace(GIF_PATTERN, 'GIF'));
}
