import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { handleCommonErr } from '../../server/handleCommonErr';

/** Called when messages couldn't be loaded. Shows the error in the chat. With `isQuiet`, the error is only logged. */
export const historyFailed =
  (chatId: string, failure: unknown, isQuiet = false): AppThunk =>
  (dispatch) => {
    log.error('[ChatPanel/history]', failure);
    if (isQuiet) return;
    dispatch(updateChat({ id: chatId, historyLoadError: toServerRefusal(failure).message ?? '' }));
    dispatch(handleCommonErr(failure, '[chat panel getHistoryDataAsyncTarnis]'));
  };
