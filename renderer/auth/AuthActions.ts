/*
 * Gathers the sign-in actions in one object and registers it with `lateBound` as a side effect of
 * loading the module. Lower layers then reach the actions through that slot, so the imports run in
 * one direction only.
 */
import { lateBound } from '../foundation/lateBound';
import { loginWithFlex } from './actions/loginWithFlex';
import { navigateAfterLogin } from './actions/navigateAfterLogin';
import { setDomainUrlAsync } from './actions/setDomainUrlAsync';
import { login, loginSso, startSso, trySSOLogin } from './actions/signIn';
import { confirmWipeOutAsync, logout, notifySessionExpired } from './actions/signOut';
import { twofaSuccess } from './actions/twofaSuccess';
import { updatePassword } from './actions/updatePassword';
import { configSuccess, resetIsLoggedIn, setCredentials, setCurrentUserId, setSessionId } from './authCreators';
import { getDomainConfigAsync } from './domainConfig/getDomainConfigAsync';
import { getMe } from './profile/getMe';
import { parseUser } from './profile/parseUser';

/**
 * Makes the sign-in actions available to lower layers through `lateBound`, because these must not import this folder.
 * Other modules import each action directly.
 */
export const AuthActions = {
  login,
  loginSso,
  startSso,
  logout,
  notifySessionExpired,
  getMe,
  updatePassword,
  twofaSuccess,
  navigateAfterLogin,
  configSuccess,
  confirmWipeOutAsync,
  getDomainConfigAsync,
  setCredentials,
  loginWithFlex,
  setSessionId,
  setDomainUrlAsync,
  resetIsLoggedIn,
  trySSOLogin,
  setCurrentUserId,
  parseUser,
};

/**
 * Adds the slot to the interface of `lateBound`. The type is derived from the object, so an added
 * or removed action changes it as well.
 */
declare module '../foundation/lateBound' {
  interface LateBoundSlots {
    AuthActions: typeof AuthActions;
  }
}

// Runs on import, so this module has to be loaded before other code uses the slot.
lateBound.setAuthActions(AuthActions);
