/*
 * Draws the head of a channel: picture or avatar, name, visibility badge, and a second line with
 * the archive date, topic and members. `ChannelHead` passes all its props on to `ChannelLine`,
 * which leaves out the parts that have no content, or the whole line if nothing remains.
 */
import type { ReactNode } from 'react';
import { ChannelAvatar } from '../../../channels/ChannelAvatar';
import { ChannelVisibilityBadge } from '../../../channels/ChannelVisibilityBadge';
import { memberCountLabel } from '../../../chats/wording/memberCountLabel';
import { onSingleClick } from '../../../foundation/controls/onSingleClick';
import { translator } from '../../../foundation/text/translator';
import type { ChannelLook } from '../../../server/chatAdapters/records';
import styles from './ChatHead.module.css';
import { readOnlySinceText } from './readOnlySinceText';

interface ChannelHeadProps {
  name: string;
  topic?: string;
  isPublic?: boolean;
  archived?: boolean;
  archivedAt?: number | null;
  memberCount?: number | null;
  look?: ChannelLook | null;
  /** The channel's photo, if it has one. */
  picture?: ReactNode;
  badge?: ReactNode;
  /**
   * Without this callback, the member count is plain text instead of a button.
   */
  onOpenMembers?: () => void;
}

const SEPARATOR = ' · ';

function ChannelLine({ topic, archived, archivedAt, memberCount, onOpenMembers }: ChannelHeadProps) {
  // `filter(Boolean)` drops a missing archive date and an empty topic, so the separator appears
  // only between two real parts. An archived channel with a topic gives "Read-only since
  // 03/02/2026 · All of it", and a topic of spaces gives nothing.
  const lead = [archived && readOnlySinceText(archivedAt), topic?.trim()].filter(Boolean).join(SEPARATOR);
  // When the count is unknown but the list can be opened, a general word takes the place of the
  // count, so that the button still has a label. With neither, the members part is left out.
  const members = memberCountLabel(memberCount) ?? (onOpenMembers ? translator.__('members_word') : '');
  if (!lead && !members) return null;
  return (
    <span className={styles.line} title={[lead, members].filter(Boolean).join(SEPARATOR)}>
      {lead && (
        <span className={styles.lead} dir="auto">
          {lead}
        </span>
      )}
      {lead && members && <span aria-hidden="true">·</span>}
      {members &&
        (onOpenMembers ? (
          <button
            type="button"
            className={styles.members}
            title={translator.__('chat_show_members')}
            onClick={onSingleClick(onOpenMembers)}
          >
            {members}
          </button>
        ) : (
          <span className={styles.members}>{members}</span>
        ))}
    </span>
  );
}

export function ChannelHead(props: ChannelHeadProps) {
  // `isPublic` and `archived` are used twice below, for the fallback avatar and for the badge. The
  // avatar is drawn only when `picture` is null or undefined.
  const { name, isPublic, archived, look, picture, badge } = props;
  return (
    <span className={styles.channel}>
      {picture ?? <ChannelAvatar isPublic={isPublic} archived={archived} look={look} name={name} />}
      <span className={styles.texts}>
        <span className={styles.nameLine}>
          <span className={styles.name} dir="auto" title={name}>
            {name}
          </span>
          <span className={styles.kind}>
            <ChannelVisibilityBadge isPublic={isPublic} archived={archived} />
          </span>
          {badge}
        </span>
        <ChannelLine {...props} />
      </span>
    </span>
  );
}
