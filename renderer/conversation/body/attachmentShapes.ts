/*
 * Tells from an attachment's metadata whether it is an image and whether it is upright.
 */
import type { Attachment } from '../../server/chatAdapters/records';

export const isImageAttachment = ({ contentType }: Partial<Attachment>): boolean =>
  contentType?.startsWith('image/') === true;

export function isPortraitAttachment({ widthPx, heightPx }: Partial<Attachment>): boolean {
  // A missing or unreadable width counts as 0 and gives false, as do a missing height and a square
  // image.
  const width = Number(widthPx) || 0;
  return width > 0 && Number(heightPx) > width;
}
