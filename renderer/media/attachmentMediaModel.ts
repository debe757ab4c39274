import type { GalleryImage } from '../modals/imageViewerModal';
import type { Attachment } from '../server/chatAdapters/records';
import { imageSourceOf, mediaCacheKeyOf } from './mediaCacheKeyOf';

/** A picture as the viewer's gallery takes it. */
export function attachmentMediaModel(attachment: Partial<Attachment>, id: string): GalleryImage {
  const { downloadUrl: url = '', apiDownloadPath, name } = attachment;
  const picture = { ...attachment, fileId: attachment.id };
  return {
    url,
    id,
    cacheKey: (url && url === imageSourceOf(picture) && mediaCacheKeyOf(picture)) || '',
    downloadFile: { id: attachment.id ?? id, downloadUrl: url, apiDownloadPath, ...(name ? { name } : {}) },
  };
}
