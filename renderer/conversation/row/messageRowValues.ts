import { hasLetters, sameTextIgnoringEntities } from '../../foundation/messageText/textChecks';
import type { Message } from '../../server/chatAdapters/records';

/**
 * True when the text of another person's message is hidden until the user confirms the message, for example with "Click
 * to Read".
 */
export const isMaskedReceipt = ({ isReadReceipt, markAsAcked }: Message, isOwn: boolean): boolean =>
  isReadReceipt && !isOwn && !markAsAcked;

export const isBodyHidden = (message: Message, isOwn: boolean): boolean =>
  isMaskedReceipt(message, isOwn) || message.bodyMasked === true;

export const hasAttachment = ({ attachment }: Pick<Message, 'attachment'>): boolean => Boolean(attachment?.id);

/** True when the message has content that this version of the app can't show. A newer version probably can. */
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

/** True when the message is on the server and isn't a system notice. */
export const isRealMessage = ({ serverId, isSystemMsg }: Message): boolean => Boolean(serverId) && !isSystemMsg;

export const hasTranslation = ({ translatedText, message }: Message): boolean =>
  Boolean(translatedText) && hasLetters(message) && !sameTextIgnoringEntities(translatedText, message);

/** Returns the translation if it is shown. Empty when the original text is shown. */
export const visibleTranslation = ({ translatedText, translationVisible }: Partial<Message>): string =>
  translationVisible === false ? '' : (translatedText ?? '').trim();
