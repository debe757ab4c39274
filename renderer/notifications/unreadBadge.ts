import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { lateBound } from '../foundation/lateBound';
import type { AppThunk, RootState } from '../foundation/store/store';
import { commonActions } from '../server/connectivity/commonActions';
import { safeIpcSend } from './safeIpcSend';
import { isBadgeHidden, updateBadge } from './updateBadge';

const unreadThreads = (state: RootState): number => Math.max(Number(state.chatViews?.unreadThreadCount) || 0, 0);

export const selectIconCount = (state: RootState): number => state.chats.unreadChatCount + unreadThreads(state);

export const setBadgeFromUnread =
  (flash = false, important = false, { threadReply = false } = {}): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const unreadChats = state.chats.unreadChatCount;
    dispatch(commonActions.setUnreadChatsCount({ count: unreadChats }));
    const waiting = unreadChats + Math.max(unreadThreads(state), Number(threadReply));
    if (!isDesktopBuild) return updateBadge(waiting, flash);
    const isHidden = isBadgeHidden(important || state.chats.importantChatCount > 0);
    const count = isHidden ? 0 : waiting;
    safeIpcSend('set-badge', { count, flash, important: flash && important });
  };

/** Updates the number of unread chats and stops the icon from flashing. */
export const setUnreadChatsCountAndBadge =
  (count: number, important: boolean): AppThunk =>
  (dispatch, getState) => {
    dispatch(commonActions.setUnreadChatsCount({ count }));
    updateBadge(selectIconCount(getState()), false, true, false, false, important);
  };

/**
 * Updates the number on the app's icon and in the rail whenever the number of unread chats or threads changes, or when
 * the last important message was read, because Do Not Disturb then hides the number. Returns a function that stops
 * this.
 */
export const watchUnreadCount = (): AppThunk<() => void> => (dispatch, getState) => {
  const counts = () => {
    const { unreadChatCount, importantChatCount } = getState().chats;
    return `${unreadChatCount} ${unreadThreads(getState())} ${importantChatCount > 0}`;
  };
  let told = counts();
  return lateBound.getStore().subscribe(() => {
    if (counts() === told) return;
    told = counts();
    dispatch(setBadgeFromUnread());
  });
};

export const clearBadge = (): AppThunk => () => {
  if (isDesktopBuild) safeIpcSend('set-badge', { count: 0 });
};
