/*
 * Reduces the message that a reply refers to to the few fields of a quote, including a short form
 * of its attachment. Null when there is no such object.
 */
import type { RepliedMessage } from './records';
import {
  fileNameOf,
  filledTextOrNull,
  flag,
  isPayload,
  messageBody,
  textOrEmpty,
  toMillis,
  toWholeNumber,
  wholeNumberOrNull,
} from './valueRules';

export function toRepliedMessage(parent: unknown): RepliedMessage | null {
  if (!isPayload(parent)) return null;
  // The defaults turn missing fields into null. The text then stays null when neither field holds
  // a string, while an empty string stays an empty string.
  const { attachment, body = null, message = null } = parent;
  return {
    id: parent.id == null ? null : toWholeNumber(parent.id),
    createdAt: toMillis(parent.created_at),
    message: typeof (body ?? message) === 'string' ? messageBody(body ?? message) : null,
    userId: wholeNumberOrNull(parent.user_id),
    userName: filledTextOrNull(parent.user_name),
    ackType: filledTextOrNull(parent.ack_type),
    isDeleted: flag(parent.deleted),
    attachment: isPayload(attachment)
      ? {
          id: toWholeNumber(attachment.id),
          name: fileNameOf(attachment),
          previewUrl: textOrEmpty(attachment.preview_url) || textOrEmpty(attachment.url),
          contentType: textOrEmpty(attachment.content_type),
        }
      : null,
  };
}
