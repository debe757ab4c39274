/*
 * Draws one followed thread as a list item: the channel and the thread's author at the top, then
 * the words of the first message and of the latest replies, then the actions. What it shows of the
 * thread comes in `card`, and clicks hand the same `card` back through `onOpenThread` and
 * `onUnfollow`, so the card never changes the store itself. The namer of the room's members is
 * read from the store and provided to the texts through `MentionNamerContext`.
 */
import { memo } from 'react';
import { useSelector } from 'react-redux';
import { ChannelAvatar, channelLookTile } from '../../../channels/ChannelAvatar';
import { ChannelKindMark } from '../../../channels/ChannelKindMark';
import { MentionNamerContext } from '../../../conversation/body/markdown/MentionNamerContext';
import { ThreadSummaryLine } from '../../../conversation/row/parts/ThreadSummaryLine';
import { formatWhen } from '../../../foundation/dates/formatWhen';
import { useNewDay } from '../../../foundation/dates/useNewDay';
import type { RootState } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import { selectMemberNamer } from '../../../realtime/state/selectMemberNamer';
import { wordsOf } from '../../../server/chatAdapters/messageTags';
import type { ThreadCard as Card, ThreadMessage } from '../../../server/chatAdapters/records';
import { channelLabel, newReplyCountLabel } from '../../wording/threadLabels';
import { MentionText } from '../shared/MentionText';
import { RowAction } from '../shared/RowAction';
import styles from './ThreadCard.module.css';
import { ThreadCardReply } from './ThreadCardReply';

interface ThreadCardProps {
  card: Card;
  /**
   * While this is true, the unfollow button is disabled, so a second click can't ask for the same
   * thing again.
   */
  isUnfollowing: boolean;
  currentUserId: string | number | null;
  onOpenThread: (card: Card) => void;
  onUnfollow: (card: Card) => void;
}

/**
 * A missing list gives `undefined > 0`, which is false, so it counts as no files. A single
 * attachment counts only if it has an ID.
 */
const hasFiles = ({ attachment, attachments }: ThreadMessage): boolean =>
  Boolean(attachment?.id) || attachments?.length > 0;

/**
 * Text wins over files: a message with both shows its words, and the attachment isn't mentioned. A
 * message with neither reaches `MentionText` with an empty string.
 */
function RootWords({ root, currentUserId }: { root: ThreadMessage } & Pick<ThreadCardProps, 'currentUserId'>) {
  const { mentionTags, mentionChannels } = root;
  // Trimming makes a text of spaces empty, so a file sent with such a text still gets the
  // attachment label.
  const text = wordsOf(root).trim();
  if (!text && hasFiles(root)) return <i>{translator.__('chat_sent_an_attachment')}</i>;
  return (
    <MentionText
      text={text}
      mentionTags={mentionTags}
      mentionChannels={mentionChannels}
      currentUserId={currentUserId}
    />
  );
}

/** A followed thread, with its first message and its latest replies. */
export const ThreadCard = memo(function ThreadCard(props: ThreadCardProps) {
  const { card, isUnfollowing, currentUserId, onOpenThread, onUnfollow } = props;
  // `replyCount` is compared with the number of `latestReplies` to decide whether the summary line
  // is needed. With 5 replies and 2 of them listed, it appears; with 2 and 2, it doesn't, because
  // the card already shows them all.
  const { roomId, roomName, roomIsPublic, roomLook, root, replyCount, unread, latestReplies } = card;
  const mentionNamer = useSelector((state: RootState) => selectMemberNamer(state, roomId));
  useNewDay();
  const name = channelLabel(roomName);
  // The dot in the header needs both the author's name and this text, so a missing one leaves no
  // stray separator.
  const begun = formatWhen(root.createdAt);
  const open = () => onOpenThread(card);
  return (
    <li className={`${styles.card} ${isUnfollowing ? styles.leaving : ''}`} aria-label={name}>
      <div className={styles.head}>
        <ChannelAvatar isPublic={roomIsPublic} look={roomLook} name={roomName} />
        <b dir="auto" title={name}>
          {name}
        </b>
        <ChannelKindMark
          isPublic={roomIsPublic}
          hasPhoto={false}
          hasTile={channelLookTile(roomLook, roomName) !== null}
        />
        <span className={styles.begun}>
          <bdi>{root.userName}</bdi>
          {root.userName && begun && ' · '}
          {begun}
        </span>
        {unread > 0 && <span className={styles.new}>{newReplyCountLabel(unread)}</span>}
      </div>
      <MentionNamerContext value={mentionNamer}>
        {/* This button isn't in the Tab order, because the button below opens the thread as well. */}
        <button type="button" className={styles.words} tabIndex={-1} onClick={open}>
          <span className={styles.root} dir="auto">
            <RootWords root={root} currentUserId={currentUserId} />
          </span>
          {latestReplies.map((reply) => (
            <ThreadCardReply key={reply.serverId} reply={reply} currentUserId={currentUserId} />
          ))}
        </button>
      </MentionNamerContext>
      <div className={styles.foot}>
        {replyCount > latestReplies.length && <ThreadSummaryLine summary={card} onOpen={open} />}
        <span className={styles.actions}>
          <RowAction isMain data-view-row onClick={open}>
            {translator.__('chat_open_thread')}
          </RowAction>
          <RowAction disabled={isUnfollowing} onClick={() => onUnfollow(card)}>
            {translator.__('chat_unfollow')}
          </RowAction>
        </span>
      </div>
    </li>
  );
});
