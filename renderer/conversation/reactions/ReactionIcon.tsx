import { useState } from 'react';
import styles from './reactions.module.css';

interface ReactionIconProps {
  emoji: string;
  /** URL of the company's own image for this reaction. */
  iconUrl?: string | null;
  /** True to hide the icon from screen readers, because another text already names the reaction. */
  decorative?: boolean;
}

export function ReactionIcon({ emoji, iconUrl, decorative = true }: ReactionIconProps) {
  const [failedUrl, setFailedUrl] = useState<string | null>(null);
  if (iconUrl && iconUrl !== failedUrl) {
    return (
      <img
        src={iconUrl}
        alt={decorative ? '' : emoji}
        aria-hidden={decorative || undefined}
        draggable={false}
        className={styles.picture}
        onError={() => setFailedUrl(iconUrl)}
      />
    );
  }
  return (
    <span aria-hidden={decorative || undefined} className={styles.glyph}>
      {emoji}
    </span>
  );
}
