import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { optimisticIdOf } from './buildOptimisticCopy';

const lastMessages = new Map<string, Pick<Chat, 'lastMsgId' | 'lastMsgPreview' | 'lastMsgCreatedAt'>>();
atSessionEnd(() => lastMessages.clear());

/** Remembers the chat list's preview of a chat before an unconfirmed message replaces it. */
export function rememberLastMessage({ id, lastMsgId, lastMsgPreview, lastMsgCreatedAt }: Chat): void {
  if (lastMsgId?.startsWith(optimisticIdOf(''))) return;
  lastMessages.set(id, { lastMsgId, lastMsgPreview, lastMsgCreatedAt });
}

/**
 * Called when a message was not sent. If the chat list shows its preview, restores the preview of the message before
 * it.
 */
export const putBackLastMessage =
  (chatId: string, messageId: string): AppThunk =>
  (dispatch, getState) => {
    const before = lastMessages.get(chatId);
    if (before && getState().chats.byId.get(chatId)?.lastMsgId === messageId)
      dispatch(updateChat({ ...before, id: chatId }));
  };
