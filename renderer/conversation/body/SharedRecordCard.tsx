/*
 * Draws a card with an optional cover, kind and title above a link that opens the shared item. The
 * cover goes through `RemoteImage`, which renders nothing when the URL is missing or the image
 * can't be loaded, so the card then holds only words. A click on the link hands the URL and the
 * event to `onOpen`, which has to prevent the browser's own navigation if it opens the item
 * itself.
 */
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { SharedRecord } from '../text/parseSharedBy';
import styles from './cards.module.css';
import type { OpenUrl } from './linkify';
import { RemoteImage } from './RemoteImage';

interface SharedRecordCardProps {
  shared: Pick<SharedRecord, 'title' | 'url' | 'label'>;
  imageUrl?: string | null;
  onOpen: OpenUrl;
}

/**
 * Changes only the first character: "plan" becomes "Plan", and an empty text stays empty.
 */
const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** A card for something that was shared from another app of the platform, for example a plan. */
export function SharedRecordCard({ shared: { title, url, label }, imageUrl, onOpen }: SharedRecordCardProps) {
  return (
    <div className={styles.card} dir="auto">
      <RemoteImage url={imageUrl} className={styles.cover} />
      <div className={styles.words}>
        {label && (
          <span className={styles.site}>{fillTemplate('chat_share_card_kind', { kind: capitalized(label) })}</span>
        )}
        {title && <span className={styles.title}>{title}</span>}
        <a className={styles.open} href={url} onClick={(event) => onOpen(url, event)}>
          {translator.__('chat_share_card_open')}
        </a>
      </div>
    </div>
  );
}
