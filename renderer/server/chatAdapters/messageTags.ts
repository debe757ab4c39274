/*
 * Reads what a message refers to: the message it was forwarded from, a notepad task or a record
 * shared from another app. The two metadata readers check the kind first, so at most one of them
 * accepts the same metadata. Missing required fields reject the whole result, while bad optional
 * ones only become null, empty or 0. wordsOf picks the text to show from the message or its
 * forwarded source.
 */
import { positiveIdOrNull } from '../../foundation/messageText/channelMentions';
import { splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import type { ForwardedFrom, NotepadTask, SharedRecordTag } from './records';
import { isPayload, numberOrNull, oneOf, textOrEmpty, trimmedText } from './valueRules';

const ROOM_KINDS = ['public_channel', 'private_channel', 'group', 'direct'] as const;
const DATE = /^\d{4}-\d{2}-\d{2}$/;

const idOrNull = (value: unknown): number | null => positiveIdOrNull(numberOrNull(value));

/**
 * Returns the text that lists show for a message. For a forwarded message, this can be the sender's note or the
 * original text.
 */
export const wordsOf = ({
  message,
  forwardedFrom,
}: {
  message?: string | null;
  forwardedFrom?: ForwardedFrom | null;
}) => message || forwardedFrom?.note || forwardedFrom?.quotedText || '';

export function toForwardedFrom(value: unknown): ForwardedFrom | null {
  if (!isPayload(value)) return null;
  const messageId = idOrNull(value.message_id);
  const roomId = idOrNull(value.room_id);
  // Both IDs are needed to identify the original message, so one without the other gives null.
  if (!messageId || !roomId) return null;
  const author = isPayload(value.author) ? value.author : {};
  return {
    messageId,
    roomId,
    author: { id: idOrNull(author.id), name: textOrEmpty(author.name) },
    roomLabel: textOrEmpty(value.room_label),
    roomKind: oneOf(ROOM_KINDS, value.room_kind),
    note: splitMentionTags(textOrEmpty(value.note)).body,
    quotedText: textOrEmpty(value.quoted_text),
    attachmentCount: idOrNull(value.attachment_count) ?? 0,
    permalink: trimmedText(value.permalink) || null,
  };
}

export function toNotepadTask(metadata: unknown): NotepadTask | null {
  if (!isPayload(metadata) || metadata.kind !== 'ai_notepad_task') return null;
  const taskId = positiveIdOrNull(metadata.task_id);
  const title = trimmedText(metadata.title);
  if (!taskId || !title) return null;
  // Cuts off a time, so '2024-05-01T10:00' becomes '2024-05-01'. Text such as 'soon' then fails
  // the DATE test and gives null.
  const dueOn = trimmedText(metadata.due_on).slice(0, 10);
  const noteId = positiveIdOrNull(metadata.note_id);
  // A note title without a valid note ID is dropped.
  return {
    taskId,
    title,
    dueOn: DATE.test(dueOn) ? dueOn : null,
    fromUserId: positiveIdOrNull(metadata.from_user_id),
    noteId,
    noteTitle: (noteId && trimmedText(metadata.note_title)) || null,
  };
}

export function toSharedRecordTag(metadata: unknown): SharedRecordTag | null {
  if (!isPayload(metadata) || metadata.kind !== 'shared_record') return null;
  const url = trimmedText(metadata.url);
  // The scheme may be in any case, but it must be HTTP or HTTPS. Other schemes, such as
  // javascript:, must not end up in a link.
  if (!/^https?:\/\//i.test(url)) return null;
  return {
    app: trimmedText(metadata.app) || null,
    label: trimmedText(metadata.label) || null,
    title: trimmedText(metadata.title) || null,
    url,
  };
}
