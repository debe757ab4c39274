/*
 * Draws one reply preview inside a thread card. `ThreadCardReplyText` chooses the words, and
 * `ThreadCardReply` puts the author's picture and name before them, or leaves both out for a
 * system message.
 */
import { AuthorAvatar } from '../../../conversation/row/AuthorAvatar';
import { translator } from '../../../foundation/text/translator';
import type { ThreadReplyPreview } from '../../../server/chatAdapters/records';
import { MentionText } from '../shared/MentionText';
import styles from './ThreadCard.module.css';

const PICTURE_SIZE = 20;

interface ThreadCardReplyProps {
  reply: ThreadReplyPreview;
  currentUserId: string | number | null;
}

function ThreadCardReplyText({ reply, currentUserId }: ThreadCardReplyProps) {
  const { bodyMasked, message, hasAttachments, mentionTags } = reply;
  // This check comes first, so a masked reply shows the notice even if it also has text or files.
  if (bodyMasked) return <i>{translator.__('sender_message_notified_read')}</i>;
  // Spaces alone count as no text here. A reply with both words and files shows its words.
  if (hasAttachments && !message.trim()) return <i>{translator.__('chat_sent_an_attachment')}</i>;
  return <MentionText text={message} mentionTags={mentionTags} currentUserId={currentUserId} />;
}

/** One of the latest replies of a thread, on one line. */
export function ThreadCardReply({ reply, currentUserId }: ThreadCardReplyProps) {
  const words = <ThreadCardReplyText reply={reply} currentUserId={currentUserId} />;
  if (reply.isSystemMsg) return <span className={styles.systemReply}>{words}</span>;
  return (
    <span className={styles.reply}>
      <AuthorAvatar author={reply} size={PICTURE_SIZE} />
      <b dir="auto" title={reply.userName}>
        {reply.userName}
      </b>
      <span className={styles.replyText} dir="auto">
        {words}
      </span>
    </span>
  );
}
