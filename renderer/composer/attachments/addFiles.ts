import type { AttachmentItem } from '../../server/chatAdapters/records';
import { makeAttachmentPreview } from './makeAttachmentPreview';

/** All are read at once, and join in their order. */
export async function addFiles(files: readonly File[], add: (item: AttachmentItem) => void): Promise<void> {
  for (const preview of files.map(makeAttachmentPreview)) add(await preview);
}
