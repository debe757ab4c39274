import { translator } from '../../foundation/text/translator';
import type { Chat } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';

interface Notice {
  kind: 'archived' | 'restricted';
  message: string;
  canRestore: boolean;
}

/** Returns why the user can't write. Null when they can, or when the server gives no reason. */
export function composerNoticeFor(chat: Partial<Chat>): Notice | null {
  const refusal = chat.canSendIM === false ? chat.sendRestriction : null;
  if (isChannelChat(chat) && chat.archived) {
    const message = refusal?.message || translator.__('chat_channel_archived_notice');
    return { kind: 'archived', message, canRestore: chat.canArchive === true };
  }
  return refusal ? { kind: 'restricted', message: refusal.message, canRestore: false } : null;
}
