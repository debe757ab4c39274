import type { Conf } from '../../foundation/config/Conf';
import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppThunk } from '../../foundation/store/store';
import { openRoute } from '../../navigation/openRoute';
import { toggleUI } from '../../navigation/panelThunks';
import { authSliceActions } from '../authSlice';
import { goToSite } from '../session/goToSite';
import { isTwoFactorPending } from '../twoFactorStep';

/**
 * In the desktop app, opens a window for the two-factor check, and the host later reports the result. In a browser tab,
 * opens the company's website instead.
 */
const askForSecondStep =
  ({ UrlFor2Fa: url }: Partial<Conf>): AppThunk =>
  (_dispatch, getState) => {
    const { domain, sessionId: token, currentUserId: userId } = getState().auth;
    if (isDesktopBuild) platform.ipc.send('openTwofaWindow', { domain, token, userId, url });
    else goToSite();
  };

const reportSignIn = (): AppThunk => (_dispatch, getState) => {
  const clipsEnabled = AppNav.Get().useClips && getState().recorder?.featureEnabled === true;
  if (isDesktopBuild) platform.ipc.send('loggedIn', { clipsEnabled });
};

/**
 * Opens the next page of a sign-in: for a two-factor check, for a new password if one is required, or else the home
 * page.
 */
export const navigateAfterLogin =
  (conf: Partial<Conf>, navigate = true): AppThunk =>
  (dispatch) => {
    if (isTwoFactorPending(conf)) {
      dispatch(askForSecondStep(conf));
      return;
    }
    dispatch(authSliceActions.loginSuccess());
    dispatch(reportSignIn());
    if (!conf.MustChangePassword && !navigate) return;
    dispatch(toggleUI());
    openRoute(conf.MustChangePassword ? '/changepassword' : '/home');
  };
