/*
 * Builds the gallery entry for an attachment. The image is displayed from its preview source if
 * there is one, while the download always refers to the original.
 */
import type { GalleryImage } from '../modals/imageViewerModal';
import type { Attachment } from '../server/chatAdapters/records';
import { imageSourceOf, mediaCacheKeyOf } from './mediaCacheKeyOf';

/** Converts an attachment to an entry of the image viewer's gallery. */
export function attachmentMediaModel(attachment: Partial<Attachment>, id: string): GalleryImage {
  // The attachment's own ID becomes `fileId`, because the parameter `id` identifies the gallery
  // entry.
  const { id: fileId, downloadUrl = '', apiDownloadPath, name } = attachment;
  const image = { ...attachment, fileId };
  return {
    url: imageSourceOf(image) ?? downloadUrl,
    id,
    cacheKey: mediaCacheKeyOf(image) ?? '',
    downloadFile: { id: fileId ?? id, fileId, downloadUrl, apiDownloadPath, ...(name ? { name } : {}) },
  };
}
