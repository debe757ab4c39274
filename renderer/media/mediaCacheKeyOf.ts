import { getFileExtension } from '../foundation/utils/fileTypes';
import type { Attachment } from '../server/chatAdapters/records';

type Picture = Partial<Pick<Attachment, 'contentType' | 'name' | 'downloadUrl' | 'storageUrl' | 'thumbnailUrl'>> & {
  fileId?: string | number | null;
};

/** Browsers can't show HEIC: the server stores a copy in another format. */
export function imageSourceOf({ contentType, name = '', downloadUrl, storageUrl }: Picture): string | null {
  if (!contentType?.includes('image')) return null;
  return (getFileExtension(name).toLowerCase() === 'heic' ? storageUrl : downloadUrl) || null;
}

/** Under which the media cache holds an attachment's picture, or the first picture of a video. */
export function mediaCacheKeyOf(attachment: Picture): string | null {
  const { contentType, fileId, thumbnailUrl } = attachment;
  if (contentType?.includes('video')) return fileId && thumbnailUrl ? `video-poster:${fileId}` : null;
  const source = imageSourceOf(attachment);
  return source && fileId ? `image:${fileId}` : source;
}
