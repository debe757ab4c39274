/*
 * Draws the line that leads from a message into its thread, as one button with a few faces, the
 * number of replies and the age of the last one. The age comes from a hook that updates it as time
 * passes.
 */
import { replyCountLabel } from '../../../chats/wording/threadLabels';
import { useAgo } from '../../../foundation/dates/useAgo';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import type { ThreadSummary } from '../../../server/chatAdapters/records';
import { AuthorAvatar } from '../AuthorAvatar';
import styles from './ThreadSummaryLine.module.css';

interface ThreadSummaryLineProps {
  summary: Pick<ThreadSummary, 'repliers' | 'replyCount' | 'lastReplyAt'>;
  align?: 'start' | 'end';
  onOpen: () => void;
}

/**
 * Further repliers get no face, but the reply count still covers the whole thread.
 */
const MOST_FACES = 3;
const FACE_SIZE = 18;

/** Says below the first message of a thread who has replied, how often, and how long ago. */
export function ThreadSummaryLine({ summary, align = 'start', onOpen }: ThreadSummaryLineProps) {
  const { repliers, replyCount, lastReplyAt } = summary;
  const count = replyCountLabel(replyCount);
  const when = useAgo(lastReplyAt);
  // Without an age, this part is missing both from the visible line and from the label for screen
  // readers.
  const last = when && fillTemplate('chat_last_reply', { when });
  return (
    <button
      type="button"
      className={`${styles.line} ${align === 'end' ? styles.atEnd : ''}`}
      aria-label={last ? `${count} · ${last}` : count}
      onClick={onOpen}
    >
      <span className={styles.people} aria-hidden="true">
        {repliers.slice(0, MOST_FACES).map(({ id, name, avatarUrl }) => (
          <AuthorAvatar key={id} author={{ userId: id, userName: name, userImage: avatarUrl }} size={FACE_SIZE} />
        ))}
      </span>
      <span className={styles.count}>{count}</span>
      {last && <span className={styles.last}>{last}</span>}
    </button>
  );
}
