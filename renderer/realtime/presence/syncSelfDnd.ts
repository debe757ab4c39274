import { KV } from '../../foundation/KV';
import type { AppThunk } from '../../foundation/store/store';
import { isSelfDnd } from '../../notifications/notificationState';
import { selectIconCount } from '../../notifications/unreadBadge';
import { updateBadge } from '../../notifications/updateBadge';
import { announce } from '../featureHooks';

/**
 * Must be dispatched after every change that can begin or end the user's do-not-disturb, because the app icon hides the
 * unread count during that time.
 */
export const syncSelfDnd = (): AppThunk => (dispatch, getState) => {
  const state = getState();
  const isDnd = isSelfDnd(state);
  if (isDnd === KV.isCurrentUserDnd) return;
  KV.isCurrentUserDnd = isDnd;
  updateBadge(selectIconCount(state), false, false, false, false, isDnd && state.chats.importantChatCount > 0);
  if (!isDnd) void dispatch(announce('pauseEnded'));
};
