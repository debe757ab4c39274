import { driveNative } from '../../drive/native/driveNative';
import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import { KV } from '../../foundation/KV';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import { isTabOutdated } from '../../foundation/session/tabUserId';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { toggleUI } from '../../navigation/panelThunks';
import { decideSystemNotification } from '../../notifications/decideChatNotification';
import { updateBadge } from '../../notifications/updateBadge';
import { commonActions } from '../../server/connectivity/commonActions';
import { authSliceActions } from '../authSlice';
import { logout as endSession } from '../session/endSession';
import { confirmWipeOut } from '../session/olderEndpoints';
import { showExpiryNotification } from '../session/showExpiryNotification';
import { signOutTab } from './signOutTab';

const TAG = '[auth.actions logout]';

function attempt(step: () => unknown): void {
  try {
    step();
  } catch (failure) {
    log.error(TAG, (failure as Error)?.message);
  }
}

/** Signs out and deletes the user's data, even if a step fails. The sign-in page then resets the store. */
export const logout =
  (clearAll = false, clearDownloadFolder = true): AppThunk =>
  (dispatch, getState) => {
    if (isTabOutdated()) {
      dispatch(signOutTab());
      return;
    }
    const { playSound } = decideSystemNotification(getState());
    attempt(() => dispatch(lateBound.getTarnisRealtimeActions().teardown()));
    const { sessionId: token, sessionExpired } = getState().auth;
    if (clearAll) {
      endSession(token, { clearCache: true, clearDownloadFolder });
      dispatch(authSliceActions.logoutAndClear());
    } else {
      dispatch(authSliceActions.logout());
      endSession(token);
    }
    dispatch(commonActions.setUnreadChatsCount({ count: 0 }));
    updateBadge(0, false, true);
    KV.isCurrentUserDnd = false;
    if (isDesktopBuild) platform.ipc.send('loggedOut');
    // The notification about the expired session is shown last, because the steps above close all notifications.
    if (sessionExpired) attempt(() => showExpiryNotification(playSound));
  };

/**
 * Stops the uploads to Drive and deletes its local files. Returns false when this has failed, or when the user refuses
 * to interrupt uploads or to lose changes that exist only on this computer.
 */
async function endDriveWork(): Promise<boolean> {
  if (!AppNav.Get().useDrive) return true;
  try {
    return (await driveNative.signout(true)) !== false;
  } catch (failure) {
    log.error('[auth/Drive]', `Could not finish local file cleanup: ${(failure as Error)?.message}`);
    showToast('drive_signout_failed', 'error');
    return false;
  }
}

const askAndSignOut = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  dispatch(toggleUI(false));
  // If there are unsynced files, the sign-out waits for the user's confirmation. If the session ends in the meantime,
  // the confirmation must not sign out the next user.
  const isStillSignedIn = whileSignedIn(getState);
  if ((await endDriveWork()) && isStillSignedIn()) dispatch(logout());
  dispatch(toggleUI());
};

let signingOut: Promise<void> | null = null;

/**
 * Signs out from the profile or the tray menu. Ignores further clicks until this sign-out is complete or was cancelled.
 */
export const signOutAsync = (): AppThunk<Promise<void>> => (dispatch) => {
  signingOut ??= dispatch(askAndSignOut()).finally(() => {
    signingOut = null;
  });
  return signingOut;
};

/** `_message` is not used, because the sign-in page has its own text about an expired session. */
export const notifySessionExpired = (_message?: string) => authSliceActions.markSessionExpired();

/** Sends nothing yet, because the servers have no endpoint to confirm that this device was wiped. */
export const confirmWipeOutAsync =
  (errorType: string, subStatus?: string, loginName?: string, email?: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { auth, peopleData } = getState();
    const own = peopleData.peopleById.get(Number(auth.currentUserId));
    const userId = loginName || email ? undefined : own?.id;
    dispatch(authSliceActions.confirmWipeOutRequest());
    try {
      await confirmWipeOut(email ?? own?.email ?? undefined, userId, errorType, subStatus, loginName);
      dispatch(authSliceActions.confirmWipeOutSuccess());
      return true;
    } catch (failure) {
      log.error('[AuthActions] confirmWipeOutAsync', (failure as Error)?.message);
      dispatch(authSliceActions.confirmWipeOutFailure());
      return false;
    }
  };
