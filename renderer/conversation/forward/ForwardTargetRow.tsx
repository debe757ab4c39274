import { Checkbox } from '@mantine/core';
import { useEffect, useRef } from 'react';
import { ChannelAvatar, channelLookTile } from '../../channels/ChannelAvatar';
import { ChannelKindMark } from '../../channels/ChannelKindMark';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import styles from './ForwardModal.module.css';
import type { ForwardTarget } from './forwardState';
import { forwardTargetName } from './forwardTargetName';

interface ForwardTargetRowProps {
  id: string;
  target: ForwardTarget;
  checked: boolean;
  /** No further conversation can be chosen. */
  full: boolean;
  /** The Enter key in the search chooses this row. */
  isActive: boolean;
  /** The pointer moved onto the row. */
  onPoint: (roomId: number) => void;
  onToggle: (target: ForwardTarget) => void;
}

/** A conversation that something can go to. */
export function ForwardTargetRow({ id, target, checked, full, isActive, onPoint, onToggle }: ForwardTargetRowProps) {
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isActive) row.current?.scrollIntoView?.({ block: 'nearest' });
  }, [isActive]);

  const { kind, photo, look, isPublic, blockedReason } = target;
  const name = forwardTargetName(target);
  const isDisabled = blockedReason !== null || (full && !checked);
  return (
    // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the search field has the focus and its keys choose
    <div
      ref={row}
      id={id}
      role="option"
      aria-selected={checked}
      aria-disabled={isDisabled}
      className={`${styles.target} ${isActive ? styles.active : ''}`}
      title={blockedReason ?? name}
      // The event also comes when the list moves below a resting pointer.
      onMouseMove={({ movementX, movementY }) => !isActive && (movementX || movementY) && onPoint(target.roomId)}
      onClick={() => !isDisabled && onToggle(target)}
    >
      <Checkbox.Indicator checked={checked} disabled={isDisabled} size="xs" />
      {kind === 'channel' && !photo ? (
        <ChannelAvatar isPublic={isPublic} look={look} name={target.name} />
      ) : (
        <ProfileImageContainer name={name} photo={photo} svgSize={36} />
      )}
      <span className={styles.targetTexts}>
        <span className={styles.targetName}>
          <bdi>{name}</bdi>
          {kind === 'channel' && (
            <ChannelKindMark
              isPublic={isPublic}
              hasPhoto={Boolean(photo)}
              hasTile={channelLookTile(look, target.name) !== null}
            />
          )}
        </span>
        {blockedReason && <small>{blockedReason}</small>}
      </span>
    </div>
  );
}
