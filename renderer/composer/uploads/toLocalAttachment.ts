import type { Attachment } from '../../server/chatAdapters/records';
import { toChatAttachment } from './toChatAttachment';
import { toUploadItem } from './toUploadItem';

function addressOf(file: File): string {
  try {
    return URL.createObjectURL(file);
  } catch {
    return '';
  }
}

/** Creates an attachment with a local URL for a file that the server doesn't have. */
export function toLocalAttachment(file: File, index: number): Attachment {
  const url = addressOf(file);
  const isImage = file.type.startsWith('image/');
  const item = { ...toUploadItem(file), url, thumbnailUrl: isImage ? url : undefined, processingStatus: 'ready' };
  // The ID is negative, so that it can't be the same as one from the server.
  return { ...toChatAttachment(item), id: -1 - index, previewUrl: isImage ? url : '' };
}
