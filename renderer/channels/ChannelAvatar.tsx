import { Archive, Hash, Lock } from 'lucide-react';
import { Icon } from '../foundation/controls/Icon';
import { decodeBasicEntities } from '../foundation/messageText/htmlEntities';
import { isChannelColor } from '../server/chatAdapters/channelLook';
import type { ChannelLook } from '../server/chatAdapters/records';
import styles from './ChannelAvatar.module.css';

type Look = Partial<ChannelLook> | null | undefined;

export function channelInitials(name: string | null | undefined): string {
  const words = (name ?? '').split(/[\s_-]+/).filter(Boolean);
  const [first, last] = [words[0], words.length > 1 ? words.at(-1) : ''].map((word) => [...(word ?? '')][0] ?? '');
  return `${first}${last}`.toUpperCase();
}

/**
 * Returns the colour and the text of a channel's picture: its emoji or initials. Null without a `look`, or when there
 * is neither an emoji nor a name.
 */
export function channelLookTile(look: Look, name?: string | null): { colour: string; text: string } | null {
  if (!look) return null;
  const text = look.emoji || channelInitials(name);
  return text ? { colour: isChannelColor(look.color) ? look.color : 'neutral', text } : null;
}

interface ChannelAvatarProps {
  isPublic?: boolean;
  archived?: boolean;
  size?: 'sm' | 'lg';
  look?: Look;
  name?: string | null;
}

/** The picture of a channel that has no photo. */
export function ChannelAvatar({ isPublic = false, archived = false, size = 'sm', look, name }: ChannelAvatarProps) {
  const tile = channelLookTile(look, decodeBasicEntities(name));
  const shape = `${styles.avatar} ${size === 'lg' ? styles.large : ''} ${archived ? styles.archived : ''}`;
  if (tile) {
    return (
      <span className={`${shape} ${styles[tile.colour]}`} aria-hidden="true">
        {tile.text}
      </span>
    );
  }
  return (
    <span className={`${shape} ${styles.neutral}`} aria-hidden="true">
      <Icon icon={archived ? Archive : isPublic ? Hash : Lock} size={size === 'lg' ? 28 : 16} />
    </span>
  );
}
