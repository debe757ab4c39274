import type { CSSProperties } from 'react';
import { ChannelAvatar } from '../../channels/ChannelAvatar';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import type { Chat, Person } from '../../server/chatAdapters/records';
import styles from './PeoplePicker.module.css';

export interface Pictured {
  photo?: string | null;
  iconProps?: Person['iconProps'];
  hasDefaultImage?: boolean;
  /** A channel without a photo shows its look. */
  channel?: Pick<Chat, 'channelLook' | 'isPublic' | 'archived'>;
}

interface EntryPictureProps extends Pictured {
  name: string;
  /** Side in pixels. */
  size: number;
}

/** The picture of somebody who can be chosen, or of a group or channel. */
export function EntryPicture({ name, photo, iconProps, hasDefaultImage, channel, size }: EntryPictureProps) {
  if (channel && !photo) {
    const { channelLook, isPublic, archived } = channel;
    return (
      <span className={styles.channel} style={{ '--channel-size': `${size}px` } as CSSProperties}>
        <ChannelAvatar isPublic={isPublic} archived={archived} look={channelLook} name={name} />
      </span>
    );
  }
  return (
    <ProfileImageContainer
      name={name || '?'}
      photo={photo}
      iconProps={iconProps as never}
      defaultImage={hasDefaultImage}
      svgSize={size}
    />
  );
}
