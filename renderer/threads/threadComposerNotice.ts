import { composerNoticeFor } from '../conversation/panel/composerNoticeFor';
import type { Chat } from '../server/chatAdapters/records';

type Notice = ReturnType<typeof composerNoticeFor>;

/** What stands in place of a thread's reply box; null where the box stands, or nothing at all. */
export function threadComposerNotice(chat: Partial<Chat>, canReply: boolean): Notice {
  if (chat.archived) return composerNoticeFor(chat);
  const message = canReply ? '' : (chat.sendRestriction?.message.trim() ?? '');
  return message ? { kind: 'restricted', message, canRestore: false } : null;
}
