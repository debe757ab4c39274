import { Star, VolumeX } from 'lucide-react';
import { mutedUntilLabel } from '../../chats/wording/mutedUntilLabel';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { Chat } from '../../server/chatAdapters/records';
import { ChatRowMarks, RowMark } from './ChatRowMarks';
import styles from './row.module.css';

type ChatFields = Pick<
  Chat,
  'isUnread' | 'unreadCount' | 'hasImportantMessages' | 'hasSelfMention' | 'notifyLevel' | 'isMuted' | 'muteEndTime'
>;

/** CSS class of the icon that marks a muted chat. A click on this icon unmutes the chat instead of opening it. */
export const UNMUTE_MARK = 'unmute-mark';

export type RowEndProps = Partial<ChatFields>;

/**
 * Returns the text of the unread badge. It is "New" for a chat that the user has marked as unread but that has no
 * unread messages.
 */
function unreadBadgeText({ isUnread, unreadCount }: Pick<RowEndProps, 'isUnread' | 'unreadCount'>): string {
  if (unreadCount) return String(unreadCount);
  return isUnread ? translator.__('new_word') : '';
}

export function RowEnd(props: RowEndProps) {
  const { unreadCount, hasImportantMessages, hasSelfMention, notifyLevel, isMuted, muteEndTime } = props;
  const badge = unreadBadgeText(props);
  return (
    <span className={styles.end}>
      <ChatRowMarks hasSelfMention={hasSelfMention} notifyLevel={notifyLevel} />
      {hasImportantMessages && (
        <RowMark icon={Star} label={translator.__('important_message')} className={styles.important} />
      )}
      {isMuted && <RowMark icon={VolumeX} label={mutedUntilLabel(muteEndTime)} className={UNMUTE_MARK} />}
      {badge && (
        <span
          className={`${styles.badge} ${isMuted ? styles.mutedBadge : ''}`}
          role="img"
          aria-label={unreadCount ? fillTemplate('chat_unreads_new_count', { count: unreadCount }) : badge}
        >
          {badge}
        </span>
      )}
    </span>
  );
}
