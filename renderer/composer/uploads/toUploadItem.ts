/*
 * Turns a picked file into a queued upload item with its own local ID, sorting it by MIME type.
 */
import type { MediaUploadItem } from './chatMediaUploadSlice';

function mediaTypeOf({ type }: File): MediaUploadItem['mediaType'] {
  // Must come before the `image/` check, which would also match GIFs. An empty type ends as
  // "file".
  if (type === 'image/gif') return 'gif';
  if (type.startsWith('image/')) return 'image';
  return type.startsWith('video/') ? 'video' : 'file';
}

export const toUploadItem = (file: File): MediaUploadItem => ({
  localId: globalThis.crypto?.randomUUID?.() ?? `cm-${Date.now()}-${Math.floor(Math.random() * 1e9)}`,
  fileName: file.name,
  fileSize: file.size,
  mimeType: file.type || 'application/octet-stream',
  mediaType: mediaTypeOf(file),
  progress: 0,
  status: 'queued',
});
