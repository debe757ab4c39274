import { getFileExtension } from '../foundation/utils/fileTypes';
import type { Attachment } from '../server/chatAdapters/records';

type MediaAttachment = Partial<
  Pick<Attachment, 'contentType' | 'name' | 'downloadUrl' | 'storageUrl' | 'thumbnailUrl'>
> & {
  fileId?: string | number | null;
};

/**
 * Returns the address of an image. Browsers can't show HEIC images, so the copy that the server has converted is used
 * for these.
 */
export function imageSourceOf({ contentType, name = '', downloadUrl, storageUrl }: MediaAttachment): string | null {
  if (!contentType?.includes('image')) return null;
  return (getFileExtension(name).toLowerCase() === 'heic' ? storageUrl : downloadUrl) || null;
}

/**
 * Returns the media cache key of an attached image or of a video's poster. Null when the attachment has neither an
 * image nor a poster.
 */
export function mediaCacheKeyOf(attachment: MediaAttachment): string | null {
  const { contentType, fileId, thumbnailUrl } = attachment;
  if (contentType?.includes('video')) return fileId && thumbnailUrl ? `video-poster:${fileId}` : null;
  const source = imageSourceOf(attachment);
  return source && fileId ? `image:${fileId}` : source;
}
