import { desanitize } from '../../foundation/messageText/htmlEntities';
import type { RootState } from '../../foundation/store/store';
import type { Attachment, Message, ThreadMessage } from '../../server/chatAdapters/records';

/**
 * Milliseconds. A message without a client ID replaces the temporary copy with the same text if their times differ by
 * no more than this.
 */
const SAME_MESSAGE_MS = 5000;

function isSameText(copy: Message, record: Message): boolean {
  if (copy.messageStatus !== 'sending' || copy.userId !== record.userId) return false;
  // The server may encode more characters as HTML entities than the page does, so both texts are decoded before they
  // are compared.
  if (desanitize(copy.message) !== desanitize(record.message)) return false;
  return Boolean(copy.createdAt && record.createdAt && Math.abs(copy.createdAt - record.createdAt) <= SAME_MESSAGE_MS);
}

/**
 * Returns the key of the temporary copy that the chat shows while the user's message is being sent. Null for all other
 * messages.
 */
export function findPendingCopy(state: RootState, clientUuid: string | null, record: Message): string | null {
  const pending = clientUuid ? state.sendBar?.pendingSends?.[clientUuid]?.optimisticId : null;
  if (pending) return pending;
  if (String(record.userId) !== String(state.auth.currentUserId)) return null;
  const { chats, messages } = state;
  const keys = chats.byId.get(record.chatId)?.messageIds ?? [];
  const copyWith = (test: (copy: Message) => boolean) =>
    keys.findLast((key) => {
      const copy = messages.byId.get(key);
      return copy !== undefined && test(copy);
    });
  // Two messages with the same text, sent one after the other, are told apart by their client IDs.
  const isOther = (copy: Message) => Boolean(clientUuid && copy.clientUuid && copy.clientUuid !== clientUuid);
  return (
    (clientUuid && copyWith((copy) => copy.clientUuid === clientUuid)) ||
    copyWith((copy) => !isOther(copy) && isSameText(copy, record)) ||
    null
  );
}

const ADDRESSES = ['downloadUrl', 'storageUrl', 'thumbnailUrl', 'previewUrl'] as const;

/** If file URLs are missing, takes them from the temporary copy, which has had them since the upload. */
export function fillAttachmentUrls(record: Message, copy: Message): Message {
  if (record.attachments.length === 0 || copy.attachments.length === 0) return record;
  const attachments = record.attachments.map((attachment): Attachment => {
    const twin = copy.attachments.find(({ id }) => String(id) === String(attachment.id));
    if (!twin) return attachment;
    const addresses = ADDRESSES.map((name) => [name, attachment[name] || twin[name] || '']);
    return { ...attachment, ...Object.fromEntries(addresses) };
  });
  return { ...record, attachments, attachment: attachments[0] ?? {} };
}

const BODY_FIELDS = [
  'message',
  'attachment',
  'attachments',
  'mentionTags',
  'mentionChannels',
  'bodyWithGroups',
  'repliedMsg',
  'transcript',
  'poll',
  'card',
  'aiAffordances',
  'forwardedFrom',
  'notepadTask',
  'driveFile',
  'sharedRecordTag',
] as const satisfies readonly (keyof Message)[];

/**
 * A message that is too long for its event arrives without its text and some other parts. These are taken from the copy
 * that the page already has.
 */
export function restoreOmittedBody<Row extends Message | ThreadMessage>(
  record: Row,
  copy?: Message | ThreadMessage,
): Row {
  const known: Partial<Message> = copy ?? {};
  const kept = BODY_FIELDS.filter((name) => known[name] != null).map((name) => [name, known[name]]);
  return { ...record, ...Object.fromEntries(kept) };
}

type Changing = Pick<
  Message,
  'message' | 'mentionTags' | 'mentionChannels' | 'isEdited' | 'attachment' | 'attachments' | 'reactions'
> &
  Partial<Pick<Message, 'bodyWithGroups' | 'linkPreview' | 'poll' | 'transcript' | 'thread' | 'editedAt'>>;

/**
 * Keeps later changes of a message, such as edits and reactions. A late event or response may still contain the
 * original message.
 */
export function withLaterChanges<Told extends Changing>(record: Told, known: Changing): Told {
  const { reactions, linkPreview, poll, transcript, thread } = known;
  const { message, mentionTags, mentionChannels, bodyWithGroups, editedAt } = known;
  const edited = { message, mentionTags, mentionChannels, bodyWithGroups, isEdited: true, editedAt };
  const attachments = record.attachments.map((file) => {
    const isDone = file.processingStatus === 'ready';
    return (!isDone && known.attachments.find(({ id }) => id === file.id)) || file;
  });
  return {
    ...record,
    attachments,
    attachment: attachments[0] ?? {},
    ...(reactions.length > 0 && { reactions }),
    ...(linkPreview && { linkPreview }),
    ...(poll && { poll }),
    ...(transcript && { transcript }),
    ...(thread?.replyCount && { thread }),
    ...(known.isEdited && !record.isEdited && edited),
  };
}
