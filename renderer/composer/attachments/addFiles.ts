import type { AttachmentItem } from '../../server/chatAdapters/records';
import { filesArriving } from './filesArriving';
import { makeAttachmentPreview } from './makeAttachmentPreview';

/** All are read at once, and join in their order. */
export function addFiles(files: readonly File[], add: (item: AttachmentItem) => void): Promise<void> {
  const addAll = async () => {
    for (const preview of files.map(makeAttachmentPreview)) add(await preview);
  };
  return filesArriving(addAll());
}
