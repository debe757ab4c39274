import { forgetUnsavedOpenChats } from '../../chats/store/storedChatChoices';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { authSliceActions } from '../authSlice';
import { goToSite } from '../session/goToSite';

/** Somebody else uses the browser by now. The tab goes, with its person's words kept, and leaves what both share alone. */
export const leaveTab = (): AppThunk => (dispatch, getState) => {
  // It is on its way already.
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
