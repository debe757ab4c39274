import type { AttachmentItem } from '../../server/chatAdapters/records';
import { keep, keptAccount } from './keptDb';
import { dropUnusedFiles, fileKeyOf, keepFiles } from './keptFiles';

const PREFIX = 'thread:';

/** The reply box of a thread that a kept draft belongs to; null for that of a chat. */
export const replyBoxOf = (chatId: string): string | null =>
  chatId.startsWith(PREFIX) ? chatId.slice(PREFIX.length) : null;

/** Keeps the files of a reply box beside the drafts of the chats. Its text is kept with those of the other threads. */
export function keepReplyFiles(draftKey: string, files: readonly AttachmentItem[]): void {
  const account = keptAccount();
  if (!account) return;
  const chatId = PREFIX + draftKey;
  if (files.length === 0) {
    void keep((db) => db.delete('drafts', [account, chatId])).then(dropUnusedFiles);
    return;
  }
  const items = files.map(({ fileObj, ...item }) => ({ ...item, fileKey: fileKeyOf(fileObj) }));
  const rest = { teamId: null, messageBody: '', replyMessageBody: null, outdated: [] };
  void keep((db) => db.put('drafts', { account, chatId, items, ...rest }));
  keepFiles(files.map(({ fileObj }) => fileObj));
}
