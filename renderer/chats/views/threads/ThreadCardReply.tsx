import { Sparkles } from 'lucide-react';
import { useSelector } from 'react-redux';
import { type AskAiChatAccount, toAskAiAgentPerson } from '../../../askAi/chat/toAskAiAgentPerson';
import { Icon } from '../../../foundation/controls/Icon';
import { ProfileImageContainer } from '../../../foundation/controls/ProfileImageContainer';
import type { RootState } from '../../../foundation/store/store';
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
  if (bodyMasked) return <i>{translator.__('sender_message_notified_read')}</i>;
  if (hasAttachments && !message.trim()) return <i>{translator.__('chat_sent_an_attachment')}</i>;
  return <MentionText text={message} mentionTags={mentionTags} currentUserId={currentUserId} />;
}

/** Of the account under which Ask AI writes. */
function selectAskAiPhoto({ auth }: RootState): string | null {
  const account = auth.conf.AskAiChatAccount as AskAiChatAccount | null | undefined;
  return account ? toAskAiAgentPerson(account).photo : null;
}

function AuthorPicture({ userName, userImage, isAiAuthor }: ThreadReplyPreview) {
  const askAiPhoto = useSelector(selectAskAiPhoto);
  const photo = isAiAuthor ? askAiPhoto : userImage;
  if (isAiAuthor && !photo) return <Icon icon={Sparkles} size={PICTURE_SIZE} className={styles.askAi} />;
  return <ProfileImageContainer name={userName || '?'} photo={photo} defaultImage={!photo} svgSize={PICTURE_SIZE} />;
}

/** One of the latest replies of a thread, on one line. */
export function ThreadCardReply({ reply, currentUserId }: ThreadCardReplyProps) {
  const words = <ThreadCardReplyText reply={reply} currentUserId={currentUserId} />;
  if (reply.isSystemMsg) return <span className={styles.systemReply}>{words}</span>;
  return (
    <span className={styles.reply}>
      <AuthorPicture {...reply} />
      <b dir="auto" title={reply.userName}>
        {reply.userName}
      </b>
      <span className={styles.replyText} dir="auto">
        {words}
      </span>
    </span>
  );
}
