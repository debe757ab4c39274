import type { makeRepliedMessage } from '../../conversation/store/createMessageRecord';
import type { Message } from '../../server/chatAdapters/records';
import type { BackupChoice } from '../composerSlice';

type Id = number | string;

/** The message that a reply quotes, as far as the quote shows it. */
export type QuotedMessage = Parameters<typeof makeRepliedMessage>[0];

/** One message as its writer hands it over. */
export interface SendArguments {
  fromUserId?: number | null;
  fromUserName?: string | null;
  chatId?: string | null;
  /** The room that the message is posted to. */
  teamId?: number | null;
  isGroupChat?: boolean;
  /** For a reply in a thread: what the server calls the thread's first message. */
  threadRootId?: number | null;
  /** A reply that the whole channel gets as well. */
  alsoSendToChannel?: boolean;
  /** In mention markup; the address for a GIF. */
  message?: string;
  /** A word of the message that is to mention whoever is called so. */
  awaitedMention?: string;
  attachments?: readonly File[];
  repliedMsg?: QuotedMessage | null;
  /** What the server calls the message replied to. */
  parentMessageId?: Id | null;
  msgSubType?: 'GIF' | null;
  /** "T" important, "R" with read receipt. */
  ackType?: 'T' | 'R' | '';
  /** Who is told of an important message that nobody confirms, and after how long. */
  escalateToUserId?: Id | null;
  escalateAfterMinutes?: number | null;
  /** For a box that gets back what was not sent: the message replied to, and the backup person of an important one. */
  reply?: Message | null;
  backup?: BackupChoice | null;
}
