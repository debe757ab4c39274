import { Archive, Hash, Lock } from 'lucide-react';
import { Icon } from '../foundation/controls/Icon';
import { decodeBasicEntities } from '../foundation/messageText/htmlEntities';
import type { ChannelLook } from '../server/chatAdapters/records';
import styles from './ChannelAvatar.module.css';

const COLOURS = ['red', 'orange', 'amber', 'green', 'teal', 'cyan', 'blue', 'indigo', 'purple', 'pink'];
const LONGEST_EMOJI = 32;

type Look = Partial<ChannelLook> | null | undefined;

export function channelInitials(name: string | null | undefined): string {
  const words = (name ?? '').split(/[\s_-]+/).filter(Boolean);
  const [first, last] = [words[0], words.length > 1 ? words.at(-1) : ''].map((word) => [...(word ?? '')][0] ?? '');
  return `${first}${last}`.toUpperCase();
}

/** What a channel shows that somebody gave a look; null when it has none. */
export function channelLookTile(look: Look, name?: string | null): { colour: string; text: string } | null {
  if (!look) return null;
  const emoji = typeof look.emoji === 'string' ? look.emoji.trim() : '';
  const text = emoji && emoji.length <= LONGEST_EMOJI ? emoji : channelInitials(name);
  return text ? { colour: COLOURS.includes(look.color ?? '') ? (look.color as string) : 'neutral', text } : null;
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
