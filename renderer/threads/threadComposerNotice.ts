import { composerNoticeFor } from '../conversation/panel/composerNoticeFor';
import type { Chat } from '../server/chatAdapters/records';

type Notice = ReturnType<typeof composerNoticeFor>;

/**
 * Returns the notice that replaces the reply box of a thread. Null when the user can reply, or when the server gives no
 * reason why they can't.
 */
export function threadComposerNotice(chat: Partial<Chat>, canReply: boolean): Notice {
  if (chat.archived) return composerNoticeFor(chat);
  const message = canReply ? '' : (chat.sendRestriction?.message.trim() ?? '');
  return message ? { kind: 'restricted', message, canRestore: false } : null;
}
