import { cutText } from '../../../common/cutText';
import type { Message } from '../../server/chatAdapters/records';
import type { MessageAddress } from '../reading/markUnreadAsync';
import type { MessageActionContext } from '../row/messageActionContext';

/** Returns the IDs of a message and its room on the server. Null until the message has been sent. */
export const messageServerIds = ({ msg, chat }: Pick<MessageActionContext, 'msg' | 'chat'>): MessageAddress | null =>
  chat.teamId && msg.serverId ? { roomId: chat.teamId, serverId: msg.serverId } : null;

const QUOTE_LENGTH = 250;

const ackLetter = ({ isImportant, isReadReceipt }: Message): string => {
  if (isImportant) return 'T';
  return isReadReceipt ? 'R' : '';
};

/**
 * Shortens a quoted text. If the cut is inside an HTML entity such as `&amp;`, the beginning of that entity is removed
 * too.
 */
const quoted = (text: string) => cutText(text, QUOTE_LENGTH).replace(/&[#a-z0-9]{0,5}$/, '');

export function replyQuote(msg: Message): Message & { ackType: string } {
  const { attachment } = msg;
  const isSystemFile = Boolean(attachment.id) && (msg.msgType === 'S' || msg.isSystemMsg);
  const text = isSystemFile ? '' : msg.message.trim();
  return {
    ...msg,
    message: text ? quoted(text.replace(/\r?\n/g, ' ')) : (attachment.name ?? ''),
    mentionTags: msg.mentionTags ?? {},
    ackType: ackLetter(msg),
    attachment:
      !text && attachment.id
        ? {
            id: attachment.id,
            name: attachment.name,
            previewUrl: attachment.previewUrl2 || attachment.previewUrl1 || attachment.previewUrl,
            contentType: attachment.contentType,
          }
        : {},
  };
}
