import type { AttachmentItem } from '../../server/chatAdapters/records';
import { returnedMessageOf } from '../send/returnedMessage';
import { threadUploadKey } from '../send/sendPlace';
import { changeComposerDb, currentAccountKey } from './composerDb';
import { dropUnusedFiles, fileKeyOf, saveUnsentFiles } from './savedFiles';

/**
 * Stores the files of a thread's reply box, and the unsent message that was put back into it. The text is stored with
 * the thread drafts.
 */
export function saveReplyBox(draftKey: string, files: readonly AttachmentItem[]): void {
  const account = currentAccountKey();
  if (!account) return;
  const chatId = threadUploadKey(draftKey);
  const takenBack = returnedMessageOf(chatId);
  if (files.length === 0 && !takenBack) {
    void changeComposerDb((db) => db.delete('drafts', [account, chatId])).then(dropUnusedFiles);
    return;
  }
  const items = files.map(({ fileObj, ...item }) => ({ ...item, fileKey: fileKeyOf(fileObj) }));
  const rest = { teamId: null, messageBody: '', replyMessageBody: null, outdated: [] };
  void changeComposerDb((db) => db.put('drafts', { account, chatId, items, takenBack, ...rest }));
  saveUnsentFiles(files.map(({ fileObj }) => fileObj));
}
