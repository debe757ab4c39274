import type { AttachmentItem } from '../../server/chatAdapters/records';
import { threadUploadKey } from '../send/sendPlace';
import { takenBackOf } from '../send/takenBack';
import { keep, keptAccount } from './keptDb';
import { dropUnusedFiles, fileKeyOf, keepFiles } from './keptFiles';

/**
 * Stores the files of a thread's reply box, and the unsent message that was put back into it. The text is stored with
 * the thread drafts.
 */
export function keepReplyBox(draftKey: string, files: readonly AttachmentItem[]): void {
  const account = keptAccount();
  if (!account) return;
  const chatId = threadUploadKey(draftKey);
  const takenBack = takenBackOf(chatId);
  if (files.length === 0 && !takenBack) {
    void keep((db) => db.delete('drafts', [account, chatId])).then(dropUnusedFiles);
    return;
  }
  const items = files.map(({ fileObj, ...item }) => ({ ...item, fileKey: fileKeyOf(fileObj) }));
  const rest = { teamId: null, messageBody: '', replyMessageBody: null, outdated: [] };
  void keep((db) => db.put('drafts', { account, chatId, items, takenBack, ...rest }));
  keepFiles(files.map(({ fileObj }) => fileObj));
}
