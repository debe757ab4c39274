import type { AppThunk } from '../foundation/store/store';
import { commonActions } from '../server/connectivity/commonActions';
import { selectIconCount } from './unreadBadge';
import { updateBadge } from './updateBadge';

/** Shows a new number of unread chats, and ends the flashing for an older one. */
export const setUnreadChatsCountAndBadge =
  (count: number, important = false): AppThunk =>
  (dispatch, getState) => {
    dispatch(commonActions.setUnreadChatsCount({ count }));
    updateBadge(selectIconCount(getState()), false, true, false, false, important);
  };
