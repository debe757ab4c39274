/*
 * Collects the text, author, time, link and optional names of a message as the source of a note.
 * Missing values become an empty string or null, and empty attachment and room names are left out
 * of the result.
 */
import type { MessageNoteSource } from '../../aiNotepad/fromChat/messageToNoteContent';
import type { Message } from '../../server/chatAdapters/records';
import { messagePermalink } from '../links/messageLinks';
import type { MessageActionContext } from '../row/messageActionContext';
import { messagePlainText } from '../text/messageText';

/**
 * The single `attachment` is used when the list is empty. Files without an ID or with a blank name
 * are dropped.
 */
const attachmentNamesLine = ({ attachment, attachments }: Message): string =>
  (attachments.length ? attachments : [attachment])
    .map(({ id, name }) => (id ? name?.trim() : ''))
    .filter(Boolean)
    .join(', ');

export function notepadSource({ msg, chat, author, domain }: MessageActionContext): MessageNoteSource {
  const { serverId, permalink, createdAt } = msg;
  const attachmentName = attachmentNamesLine(msg);
  const roomName = chat.isGroupChat ? chat.name?.trim() : '';
  // `Number` gives NaN for undefined and 0 for null, and `|| null` turns both into null.
  const roomId = Number(chat.teamId ?? msg.teamId) || null;
  return {
    text: messagePlainText(msg),
    authorName: author.name?.trim() ?? '',
    sentAt: typeof createdAt === 'number' ? createdAt : null,
    link: messagePermalink({ roomId, serverId: Number(serverId) || null, permalink }, domain),
    ...(attachmentName && { attachmentName }),
    ...(roomName && { roomName }),
  };
}

export const hasNoteContent = (msg: Message): boolean => Boolean(messagePlainText(msg) || attachmentNamesLine(msg));
