/*
 * Shows the card's main image, a row for each person and a closing line of text, or nothing when
 * the card has none of these. An image that fails to load disappears on its own, and the text
 * beside it stays.
 */
import { useState } from 'react';
import type { Card } from '../../server/chatAdapters/records';
import styles from './ApprovalCard.module.css';

interface ImageOrNothingProps {
  src: string | null;
  alt: string;
  width: number;
  height: number;
}

/** An image that is left out when it is missing or can't be loaded. */
function ImageOrNothing({ src, alt, ...size }: ImageOrNothingProps) {
  // Holds the address that failed rather than a flag. After 'old.png' fails, 'new.png' differs
  // from it and is tried at once, without a reset.
  const [failedSrc, setFailedSrc] = useState<string | null>(null);
  if (!src || src === failedSrc) return null;
  return <img src={src} alt={alt} {...size} loading="lazy" onError={() => setFailedSrc(src)} />;
}

export function ApprovalCardPeople({ card: { row } }: { card: Card }) {
  const { imageUrl, imageAlt, people, more } = row;
  // Avoids an empty container.
  if (!imageUrl && people.length === 0 && !more) return null;
  return (
    <div className={styles.people}>
      <ImageOrNothing src={imageUrl} alt={imageAlt ?? ''} width={600} height={315} />
      {people.map(({ name, line, imageUrl: thumbnail }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two people may have the same name
        <div key={place} className={styles.person}>
          <ImageOrNothing src={thumbnail} alt="" width={120} height={63} />
          <span>
            <strong>{name}</strong>
            {line && <span className={styles.muted}>{line}</span>}
          </span>
        </div>
      ))}
      {more && <p className={styles.muted}>{more}</p>}
    </div>
  );
}
