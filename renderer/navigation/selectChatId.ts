import { lateBound } from '../foundation/lateBound';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { navigationSliceActions as actions } from './navigationSlice';

/** Opens a chat, optionally at one of its messages. */
export const selectChatId =
  (chatId: string, messageId = ''): AppThunk =>
  (dispatch) => {
    try {
      dispatch(actions.selectChat(chatId));
      dispatch(lateBound.getChatsActions().selectChat(chatId, messageId));
      dispatch(actions.closeAllNavigationPanels());
    } catch (failure) {
      log.error('[navigation actions]: selectChatId : ', (failure as Error)?.message);
    }
  };
