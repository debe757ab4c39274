/*
 * Turns an unchecked link preview from the server into a record. It gives null unless the address
 * parses as http or https and at least a title, a description or an image remains.
 */
import type { LinkPreview } from './records';
import { safeImageUrl } from './safeAddresses';
import { isPayload, trimmedText } from './valueRules';

/** Reads the preview of a link. Null when it would show nothing but the address. */
export function toLinkPreview(value: unknown): LinkPreview | null {
  if (!isPayload(value)) return null;
  const url = trimmedText(value.url);
  const address = URL.parse(url);
  if (address?.protocol !== 'https:' && address?.protocol !== 'http:') return null;
  const title = trimmedText(value.title) || null;
  const description = trimmedText(value.description) || null;
  const imageUrl = safeImageUrl(value.image_url);
  if (!title && !description && !imageUrl) return null;
  const site = trimmedText(value.site_name) || address.host.replace(/^www\./, '');
  const preview: LinkPreview = { url, title, description, imageUrl, site };
  if (value.source === 'share') preview.fromShare = true;
  return preview;
}
