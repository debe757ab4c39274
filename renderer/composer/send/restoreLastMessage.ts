import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { optimisticIdOf } from './buildOptimisticCopy';

const lastMessages = new Map<string, Pick<Chat, 'lastMsgId' | 'lastMsgPreview' | 'lastMsgCreatedAt'>>();
atSessionEnd(() => lastMessages.clear());

/** Remembers which message the chat list shows for a chat, so that it can be restored if the new message fails. */
export function rememberLastMessage({ id, lastMsgId, lastMsgPreview, lastMsgCreatedAt }: Chat): void {
  if (lastMsgId?.startsWith(optimisticIdOf(''))) return;
  lastMessages.set(id, { lastMsgId, lastMsgPreview, lastMsgCreatedAt });
}

/** Called when a message could not be sent. The chat list then shows the chat's previous message again. */
export const restoreLastMessage =
  (chatId: string, messageId: string): AppThunk =>
  (dispatch, getState) => {
    const before = lastMessages.get(chatId);
    if (before && getState().chats.byId.get(chatId)?.lastMsgId === messageId)
      dispatch(updateChat({ ...before, id: chatId }));
  };
