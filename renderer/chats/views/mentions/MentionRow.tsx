import { memo } from 'react';
import { formatWhen } from '../../../foundation/dates/formatWhen';
import { useNewDay } from '../../../foundation/dates/useNewDay';
import { translator } from '../../../foundation/text/translator';
import type { MentionRow as Mention } from '../../../server/chatAdapters/records';
import { useRoomName } from '../../store/chatDisplayName';
import { roomLabel } from '../../wording/threadLabels';
import { MentionText } from '../shared/MentionText';
import { PersonPicture } from '../shared/PersonPicture';
import { ViewRow } from '../shared/ViewRow';
import styles from './MentionsView.module.css';

interface MentionRowProps {
  row: Mention;
  /** The user's own name, which is highlighted in the text when somebody mentions them. */
  myName: string;
  onOpen: (row: Mention) => void;
}

export const MentionRow = memo(function MentionRow({ row, myName, onOpen }: MentionRowProps) {
  const { senderName, senderAvatarUrl, text, createdAt, unread, roomAccessible } = row;
  const roomName = useRoomName(row.roomId);
  useNewDay();
  const left = roomAccessible ? undefined : translator.__('chat_mention_room_left');
  return (
    <ViewRow
      picture={<PersonPicture name={senderName} photo={senderAvatarUrl} />}
      name={senderName}
      meta={roomLabel(row) || roomName}
      mark={unread && <span className={styles.new}>{translator.__('new_word')}</span>}
      time={formatWhen(createdAt)}
      title={left}
      isUnread={unread}
      onOpen={roomAccessible ? () => onOpen(row) : undefined}
    >
      <MentionText text={text} highlightNames={myName ? [myName] : []} />
      {left && <small className={styles.left}>{left}</small>}
    </ViewRow>
  );
});
