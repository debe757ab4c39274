import type { Attachment } from '../../server/chatAdapters/records';
import type { MediaUploadItem } from './chatMediaUploadSlice';

/** A file that was just uploaded, as its message shows it until the server tells more. */
export function toChatAttachment(item: MediaUploadItem): Attachment {
  const { mediaId = 0, fileName, mimeType, fileSize, url = '', mediaType, processingStatus, thumbnailUrl = '' } = item;
  // The place of a picture stays as large as it is once the server has told of it.
  const { widthPx = 0, heightPx = 0 } = item;
  return {
    id: mediaId,
    name: fileName,
    contentType: mimeType,
    size: fileSize,
    downloadUrl: url,
    storageUrl: url,
    mediaType,
    processingStatus: processingStatus ?? 'ready',
    thumbnailUrl,
    streamUrl: '',
    mlink: '',
    hlsPlaylistUrl: '',
    playbackUrl: '',
    previewUrl: '',
    subtitleUrl: '',
    durationSeconds: 0,
    widthPx,
    heightPx,
  };
}
