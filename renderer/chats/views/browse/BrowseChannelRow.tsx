/*
 * Shows one channel in the list of channels to browse, with a mark for members, a button for those
 * who may join, or neither. The row keeps no state: a click on the button goes up through
 * `onJoin`, and the progress comes back as `isJoining`.
 */
import { Button } from '@mantine/core';
import { Check } from 'lucide-react';
import { memo } from 'react';
import { ChannelAvatar } from '../../../channels/ChannelAvatar';
import { ChannelVisibilityBadge } from '../../../channels/ChannelVisibilityBadge';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import type { ChannelRow } from '../../../server/chatAdapters/records';
import { memberCountLabel } from '../../wording/memberCountLabel';
import { ViewRow } from '../shared/ViewRow';
import styles from './BrowseChannelsView.module.css';

interface BrowseChannelRowProps {
  row: ChannelRow;
  isJoining: boolean;
  /**
   * Keep this and `onOpen` the same between renders. Otherwise `memo` can't skip the rows that
   * haven't changed.
   */
  onJoin: (row: ChannelRow) => void;
  onOpen: (row: ChannelRow) => void;
}

function Action({ row, isJoining, onJoin }: Omit<BrowseChannelRowProps, 'onOpen'>) {
  const { joined, isPublic, archived, joinRestriction } = row;
  // Membership is checked first, so a member of a private or archived channel still sees the mark.
  if (joined) {
    return (
      <span className={styles.joined}>
        <Icon icon={Check} size={16} />
        {translator.__('chat_joined')}
      </span>
    );
  }
  // One of these conditions is enough to hide the button. If there is a restriction, the row shows
  // its text below the topic.
  if (!isPublic || archived || joinRestriction) return null;
  return (
    // Only looks disabled while joining. With `disabled`, the button would lose the focus, and the letters of the next
    // search would be lost.
    <Button
      size="compact-sm"
      variant="default"
      data-disabled={isJoining || undefined}
      aria-disabled={isJoining}
      onClick={() => !isJoining && onJoin(row)}
    >
      {translator.__('chat_join')}
    </Button>
  );
}

/** One of the company's channels. A click opens it if the user is a member. */
export const BrowseChannelRow = memo(function BrowseChannelRow({ onOpen, ...props }: BrowseChannelRowProps) {
  // `onOpen` is already split off, so `props` holds just what `Action` takes.
  const { row } = props;
  const { name, topic, isPublic, archived, look, memberCount, joined, joinRestriction } = row;
  const members = memberCountLabel(memberCount);
  // Without `onOpen`, the row of a non-member can't be opened. The dot appears only between a
  // topic and a member label that both exist, and `bdi` keeps a right-to-left topic from
  // reordering them.
  return (
    <ViewRow
      picture={<ChannelAvatar isPublic={isPublic} archived={archived} look={look} name={name} />}
      name={name}
      mark={<ChannelVisibilityBadge isPublic={isPublic} archived={archived} />}
      actions={<Action {...props} />}
      onOpen={joined ? () => onOpen(row) : undefined}
    >
      <span className={styles.line} dir="ltr" title={topic}>
        <bdi>{topic}</bdi>
        {topic && members && ' · '}
        {members}
      </span>
      {joinRestriction && (
        <span className={styles.line} title={joinRestriction}>
          {joinRestriction}
        </span>
      )}
    </ViewRow>
  );
});
