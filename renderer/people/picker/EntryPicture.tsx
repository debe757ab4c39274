/*
 * Picks the picture for an entry in the order icon, channel avatar, profile image. The fields of
 * `Pictured` are all optional, so chips and result rows can pass on whatever they have, and the
 * first case that fits decides.
 */
import type { LucideIcon } from 'lucide-react';
import type { CSSProperties } from 'react';
import { ChannelAvatar } from '../../channels/ChannelAvatar';
import { Icon } from '../../foundation/controls/Icon';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import type { Chat, Person } from '../../server/chatAdapters/records';
import styles from './PeoplePicker.module.css';

export interface Pictured {
  photo?: string | null;
  iconProps?: Person['iconProps'];
  hasDefaultImage?: boolean;
  /** Determines the icon of a channel without a photo. */
  channel?: Pick<Chat, 'channelLook' | 'isPublic' | 'archived'>;
  /** Icon that is shown instead of a photo. */
  icon?: LucideIcon;
}

interface EntryPictureProps extends Pictured {
  name: string;
  /** Width and height in pixels. */
  size: number;
}

export function EntryPicture({ name, photo, iconProps, hasDefaultImage, channel, icon, size }: EntryPictureProps) {
  // The icon fills 70% of the box: a size of 20 gives 14 pixels.
  if (icon) return <Icon icon={icon} size={size * 0.7} className={styles.icon} />;
  // A channel that has a photo skips this branch and is drawn like a person, with its photo.
  if (channel && !photo) {
    const { channelLook, isPublic, archived } = channel;
    return (
      <span className={styles.channel} style={{ '--channel-size': `${size}px` } as CSSProperties}>
        <ChannelAvatar isPublic={isPublic} archived={archived} look={channelLook} name={name} />
      </span>
    );
  }
  // An empty name becomes "?", so there is still a character to show.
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
