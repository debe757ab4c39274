/*
 * Renders one deleted room with its picture, name, a line of facts and a way to restore it.
 * `restoreStatus` works out from the row, the current time, the length of the window and the admin
 * flag what can still be done, and its kind decides where its text appears. The row keeps no
 * state: a click hands the room to `onRestore`, and progress comes back through the props.
 */
import { Badge, Button } from '@mantine/core';
import { User, Users } from 'lucide-react';
import { memo } from 'react';
import { ChannelAvatar, channelLookTile } from '../../../channels/ChannelAvatar';
import { ChannelKindMark } from '../../../channels/ChannelKindMark';
import { Icon } from '../../../foundation/controls/Icon';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import type { DeletedRoomRow as DeletedRoom } from '../../../server/chatAdapters/records';
import { deletedByLabel, deletedRoomName, restoreStatus } from '../../wording/deletedRoomLabels';
import { memberCountLabel } from '../../wording/memberCountLabel';
import { channelLabel } from '../../wording/threadLabels';
import { ViewRow } from '../shared/ViewRow';
import styles from './DeletedRoomRow.module.css';

interface DeletedRoomRowProps {
  row: DeletedRoom;
  currentUserId: string | number;
  /**
   * Passed in instead of read from the clock, so the status changes when the parent supplies a new
   * time.
   */
  now: number;
  windowDays: number;
  admin: boolean | null;
  /**
   * True while this very room is being restored, which changes the button text and marks the row
   * as leaving. Either this or `isBusy` disables the button.
   */
  isRestoring: boolean;
  /** True while another room is being restored. */
  isBusy: boolean;
  onRestore: (row: DeletedRoom) => void;
}

function Picture({ row, isPublic }: { row: DeletedRoom; isPublic: boolean }) {
  if (row.kind === 'channel') return <ChannelAvatar isPublic={isPublic} look={row.look} name={row.name} />;
  return (
    <span className={styles.picture}>
      <Icon icon={row.kind === 'direct' ? User : Users} size={16} />
    </span>
  );
}

/**
 * The memo compares props by reference, so a parent that creates a new `onRestore` on each render
 * makes each row render again.
 */
export const DeletedRoomRow = memo(function DeletedRoomRow(props: DeletedRoomRowProps) {
  const { row, currentUserId, now, windowDays, admin, isRestoring, isBusy, onRestore } = props;
  const status = restoreStatus(row, { now, windowDays, admin });
  const isChannel = row.kind === 'channel';
  // Only an explicit false makes the room private; a missing value counts as public.
  const isPublic = row.isPublic !== false;
  const name = deletedRoomName(row);
  // The other two kinds show their text elsewhere, 'lapsed' in place of the button and 'any-day'
  // in a badge, so adding it here would show it twice.
  const statusText = status.kind === 'days' || status.kind === 'hold' ? status.text : null;
  // Empty entries are filtered out before joining, so a missing status leaves no stray separator.
  const facts = [memberCountLabel(row.memberCount), deletedByLabel(row, currentUserId), statusText];
  return (
    <ViewRow
      picture={<Picture row={row} isPublic={isPublic} />}
      name={isChannel ? channelLabel(name) : name}
      mark={
        isChannel && (
          <ChannelKindMark
            isPublic={isPublic}
            hasPhoto={false}
            hasTile={channelLookTile(row.look, row.name) !== null}
          />
        )
      }
      isLeaving={isRestoring}
      actions={
        status.kind === 'lapsed' ? (
          <span className={styles.lapsed} title={status.hint ?? undefined}>
            {status.text}
          </span>
        ) : (
          <Button
            size="compact-sm"
            variant="default"
            disabled={isRestoring || isBusy}
            aria-label={fillTemplate('chat_restore_named', { name })}
            onClick={() => onRestore(row)}
          >
            {translator.__(isRestoring ? 'chat_deleted_restoring' : 'chat_deleted_restore')}
          </Button>
        )
      }
    >
      {facts.filter(Boolean).join(' · ')}
      {status.kind === 'any-day' && (
        <Badge className={styles.anyDay} color="red" variant="light" size="sm" title={status.hint ?? undefined}>
          {status.text}
        </Badge>
      )}
    </ViewRow>
  );
});
