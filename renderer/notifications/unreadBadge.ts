import { isDesktopBuild } from '../foundation/identity/appIdentity';
import type { AppThunk, RootState } from '../foundation/store/store';
import { commonActions } from '../server/connectivity/commonActions';
import { safeIpcSend } from './safeIpcSend';

const unreadThreads = (state: RootState): number => Math.max(Number(state.chatViews?.unreadThreadCount) || 0, 0);

/** Recounts what waits to be read, and shows it on the icon. */
export const setBadgeFromUnread =
  (flash = false, important = false, { threadReply = false } = {}): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const unreadChats = state.chats.unreadChatCount;
    dispatch(commonActions.setUnreadChatsCount({ count: unreadChats }));
    if (!isDesktopBuild) return;
    const count = unreadChats + Math.max(unreadThreads(state), Number(threadReply));
    safeIpcSend('set-badge', { count, flash, important: flash && important });
  };

export const clearBadge = (): AppThunk => () => {
  if (isDesktopBuild) safeIpcSend('set-badge', { count: 0 });
};
