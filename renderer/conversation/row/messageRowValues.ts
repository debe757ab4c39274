import { hasLetters, sameTextIgnoringEntities } from '../../foundation/messageText/textChecks';
import type { Message } from '../../server/chatAdapters/records';

/** Somebody else's message whose text shows only once the person confirms having read it. */
export const isMaskedReceipt = ({ isReadReceipt, markAsAcked }: Message, isOwn: boolean): boolean =>
  isReadReceipt && !isOwn && !markAsAcked;

export const isBodyHidden = (message: Message, isOwn: boolean): boolean =>
  isMaskedReceipt(message, isOwn) || message.bodyMasked === true;

export const hasAttachment = ({ attachment }: Pick<Message, 'attachment'>): boolean => Boolean(attachment?.id);

/** A newer client knows what the message holds; this one has nothing of it to show. */
export function isUnknownKind(message: Message): boolean {
  const { serverId, isDeleted, bodyMasked, isBodyOmitted, attachment, attachments } = message;
  const {
    forwardedFrom,
    card,
    poll,
    transcript,
    notepadTask,
    sharedRecordTag,
    driveFile,
    recorderRecordingId,
    linkPreview,
  } = message;
  const blocks = [forwardedFrom, card, poll, transcript, notepadTask, sharedRecordTag, driveFile, linkPreview];
  const isThere = Boolean(serverId) && !isDeleted && !bodyMasked && !isBodyOmitted;
  const hasFile = Boolean(attachment?.id || recorderRecordingId) || attachments.some(({ id }) => id);
  return isThere && !message.message.trim() && !hasFile && !blocks.some(Boolean);
}

/** Known to the server, and written by a person. */
export const isRealMessage = ({ serverId, isSystemMsg }: Message): boolean => Boolean(serverId) && !isSystemMsg;

export const hasTranslation = ({ translatedText, message }: Message): boolean =>
  Boolean(translatedText) && hasLetters(message) && !sameTextIgnoringEntities(translatedText, message);

/** Empty while the message shows as it was written. */
export const visibleTranslation = ({ translatedText, translationVisible }: Partial<Message>): string =>
  translationVisible === false ? '' : (translatedText ?? '').trim();
