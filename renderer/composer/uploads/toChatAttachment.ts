import type { Attachment } from '../../server/chatAdapters/records';
import type { MediaUploadItem } from './chatMediaUploadSlice';

/** Converts an uploaded file to the attachment that its message shows until the server sends more details. */
export function toChatAttachment(item: MediaUploadItem): Attachment {
  const { mediaId = 0, fileName, mimeType, fileSize, url = '', mediaType, processingStatus, thumbnailUrl = '' } = item;
  // Reserves the right space for an image, so that the layout doesn't change when the server's data arrives.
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
