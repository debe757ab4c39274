import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { loadPageIntoChat } from './loadPageIntoChat';

/**
 * Called when the first message of a thread was deleted. Its replies may now be normal messages of the room, so they
 * are loaded into the chat. Resolves to their number.
 */
export const mergeReleasedRepliesAsync =
  ({ chatId, rootServerId }: { chatId: string; rootServerId: number }): AppThunk<Promise<number>> =>
  async (dispatch, getState) => {
    const count = () => getState().chats.byId.get(chatId)?.messageIds.length ?? 0;
    const before = count();
    try {
      await dispatch(loadPageIntoChat(chatId, { aroundId: rootServerId }));
    } catch (failure) {
      log.warn('[messageActions/released-replies]', failure);
    }
    return Math.max(count() - before, 0);
  };
