import type { makeRepliedMessage } from '../../conversation/store/createMessageRecord';
import type { Message } from '../../server/chatAdapters/records';
import type { BackupChoice } from '../composerSlice';

type Id = number | string;

/** The message that a reply quotes, with only the fields that the quote shows. */
export type QuotedMessage = Parameters<typeof makeRepliedMessage>[0];

export interface SendArguments {
  fromUserId?: number | null;
  fromUserName?: string | null;
  chatId?: string | null;
  /** ID of the room that the message is posted to. */
  teamId?: number | null;
  isGroupChat?: boolean;
  /** For a thread reply: server ID of the thread's first message. */
  threadRootId?: number | null;
  /** True for a thread reply that is also posted to the channel. */
  alsoSendToChannel?: boolean;
  /** The text, in which mentions look like @[Ana](mention:7), or the URL of a GIF. */
  message?: string;
  /**
   * A word such as @isa that was sent before the list of suggestions had loaded. If it matches a user or channel, it is
   * replaced with a mention.
   */
  awaitedMention?: string;
  attachments?: readonly File[];
  repliedMsg?: QuotedMessage | null;
  /** Server ID of the message that is replied to. */
  parentMessageId?: Id | null;
  msgSubType?: 'GIF' | null;
  /** "T" for important, "R" for a read receipt. */
  ackType?: 'T' | 'R' | '';
  /** ID of the user who is notified unless everybody confirms an important message within `escalateAfterMinutes`. */
  escalateToUserId?: Id | null;
  escalateAfterMinutes?: number | null;
  /** The quoted message. Like `backup`, only used to restore the composer if the message isn't sent. */
  reply?: Message | null;
  backup?: BackupChoice | null;
}
