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

/** A file that the server doesn't have, shown from this machine. */
export function toLocalAttachment(file: File, index: number): Attachment {
  const url = addressOf(file);
  const isPicture = file.type.startsWith('image/');
  const item = { ...toUploadItem(file), url, thumbnailUrl: isPicture ? url : undefined, processingStatus: 'ready' };
  // The server's ids are above zero.
  return { ...toChatAttachment(item), id: -1 - index, previewUrl: isPicture ? url : '' };
}
