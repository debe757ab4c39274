/*
 * Builds a row of a searchable list from a chat that can receive something: a checkbox, a picture
 * and, for channels, a mark at the end. The row lacks `take`, so the caller must add it before
 * using the row as a full `Match`.
 */
import { Checkbox } from '@mantine/core';
import { ChannelAvatar, channelLookTile } from '../../channels/ChannelAvatar';
import { ChannelKindMark } from '../../channels/ChannelKindMark';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import type { Match } from '../../foundation/searching/useMatches';
import { FORWARD_TARGET_LIMIT, type ForwardTarget } from './forwardState';
import { forwardTargetName } from './forwardTargetName';

export function forwardTargetMatch(target: ForwardTarget, selected: readonly ForwardTarget[]): Omit<Match, 'take'> {
  const { roomId, kind, photo, look, isPublic, blockedReason } = target;
  const name = forwardTargetName(target);
  const isChosen = selected.some((other) => other.roomId === roomId);
  // With five chats selected, a sixth is disabled, but the chosen five stay enabled so that the
  // user can deselect them. A chat with a blocked reason is disabled in either case.
  const isDisabled = blockedReason !== null || (selected.length >= FORWARD_TARGET_LIMIT && !isChosen);
  const hasTile = channelLookTile(look, target.name) !== null;
  return {
    key: roomId,
    name,
    detail: blockedReason ?? undefined,
    picture: (
      <>
        <Checkbox.Indicator checked={isChosen} disabled={isDisabled} size="xs" />
        {kind === 'channel' && !photo ? (
          <ChannelAvatar isPublic={isPublic} look={look} name={target.name} />
        ) : (
          <ProfileImageContainer name={name} photo={photo} svgSize={36} />
        )}
      </>
    ),
    end: kind === 'channel' && <ChannelKindMark isPublic={isPublic} hasPhoto={Boolean(photo)} hasTile={hasTile} />,
    isChosen,
    isDisabled,
  };
}
