import { forgetUnsavedOpenChats } from '../../chats/store/storedChatChoices';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { authSliceActions } from '../authSlice';
import { goToSite } from '../session/goToSite';

/**
 * Leaves the chat in a browser tab when another user now uses the browser. The shared local storage stays untouched,
 * because it belongs to that user.
 */
export const leaveTab = (): AppThunk => (dispatch, getState) => {
  // The tab is already leaving.
  if (!getState().auth.isLoggedIn) return;
  log.info('[auth] the browser has passed to somebody else');
  try {
    dispatch(lateBound.getTarnisRealtimeActions().teardown());
  } catch (failure) {
    log.error('[auth] leaveTab', (failure as Error)?.message);
  }
  dispatch(authSliceActions.logout());
  forgetUnsavedOpenChats();
  goToSite();
};
