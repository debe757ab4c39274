import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { takeHistoryPage } from './takeHistoryPage';

/**
 * When the message that began a thread is removed, its replies may go on as messages of the room: they join those that are
 * loaded. Gives how many came.
 */
export const mergeReleasedRepliesAsync =
  ({ chatId, rootServerId }: { chatId: string; rootServerId: number }): AppThunk<Promise<number>> =>
  async (dispatch, getState) => {
    const count = () => getState().chats.byId.get(chatId)?.messageIds.length ?? 0;
    const before = count();
    try {
      await dispatch(takeHistoryPage(chatId, { aroundId: rootServerId }));
    } catch (failure) {
      log.warn('[messageActions/released-replies]', failure);
    }
    return Math.max(count() - before, 0);
  };
