/*
 * Draws a link preview as a single large link, with the image, site name, title and description
 * inside it. A click goes to the caller's handler together with the event, so the caller can stop
 * the browser from following the address.
 */
import { currentDomain } from '../../foundation/addresses';
import { isTenantUrl } from '../../foundation/isTenantUrl';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import type { LinkPreview } from '../../server/chatAdapters/records';
import styles from './cards.module.css';
import type { OpenUrl } from './linkify';
import { RemoteImage } from './RemoteImage';

interface LinkPreviewCardProps {
  preview: LinkPreview;
  onOpen: OpenUrl;
}

/**
 * Returns the site name for a link preview. Other companies' websites could give a false name, so their domain is shown
 * instead.
 */
const siteOf = ({ url, site }: LinkPreview) =>
  isTenantUrl(url, currentDomain()) ? site : (URL.parse(url)?.host.replace(/^www\./, '') ?? site);

export function LinkPreviewCard({ preview, onOpen }: LinkPreviewCardProps) {
  const { url, title, description, imageUrl } = preview;
  const site = siteOf(preview);
  return (
    <a
      className={`${styles.card} ${styles.preview}`}
      href={url}
      aria-label={fillTemplate('chat_link_preview_open', { title: title || site })}
      onClick={(event) => onOpen(url, event)}
    >
      <RemoteImage url={imageUrl} className={styles.thumbnail} />
      <span className={styles.words} dir="auto">
        <span className={styles.site}>{site}</span>
        {title && <span className={styles.title}>{title}</span>}
        {description && <span className={styles.description}>{description}</span>}
      </span>
    </a>
  );
}
