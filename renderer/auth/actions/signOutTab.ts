import { forgetUnsavedOpenChats } from '../../chats/store/storedChatChoices';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { authSliceActions } from '../authSlice';
import { goToSite } from '../session/goToSite';

/**
 * Signs out this browser tab when its user is no longer signed in to the company's website. The local storage stays
 * untouched, because it may now belong to another user.
 */
export const signOutTab = (): AppThunk => (dispatch, getState) => {
  if (!getState().auth.isLoggedIn) return;
  log.info('[auth] the browser has passed to somebody else');
  try {
    dispatch(lateBound.getTarnisRealtimeActions().teardown());
  } catch (failure) {
    log.error('[auth] signOutTab', (failure as Error)?.message);
  }
  dispatch(authSliceActions.logout());
  forgetUnsavedOpenChats();
  goToSite();
};
