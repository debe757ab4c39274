/*
 * Turns the two flags of a channel into one icon with a text label, which is also the tooltip.
 */
import { Archive, Globe, Lock } from 'lucide-react';
import { Icon } from '../foundation/controls/Icon';
import { translator } from '../foundation/text/translator';
import styles from './ChannelVisibilityBadge.module.css';

interface ChannelVisibilityBadgeProps {
  isPublic?: boolean;
  archived?: boolean;
}

/** Shows whether a channel is public, private or archived. */
export function ChannelVisibilityBadge({ isPublic = false, archived = false }: ChannelVisibilityBadgeProps) {
  // Archived wins over visibility, so an archived public channel shows the archive icon and not
  // the globe. When neither flag is given, the channel counts as private.
  const [icon, key] = archived
    ? [Archive, 'chat_channel_archived']
    : isPublic
      ? [Globe, 'chat_channel_public']
      : [Lock, 'chat_channel_private'];
  const label = translator.__(key);
  return (
    <span className={styles.badge} title={label}>
      <Icon icon={icon} size={12} />
      {label}
    </span>
  );
}
