import { lateBound } from '../foundation/lateBound';
import { logout } from './session/endSession';
import { confirmWipeOut, getWebChatData, updatePassword } from './session/olderEndpoints';
import { loginFromMR } from './session/oneTimeToken';
import { refresh } from './session/refreshSession';
import { login, loginSso, ssoInitiate } from './session/signInRequests';

/** The requests for signing in and out. The session that they receive is stored in local storage. */
export const AuthService = {
  login,
  loginSso,
  ssoInitiate,
  logout,
  refresh,
  updatePassword,
  confirmWipeOut,
  getWebChatData,
  loginFromMR,
};

declare module '../foundation/lateBound' {
  interface LateBoundSlots {
    AuthService: typeof AuthService;
  }
}

lateBound.setAuthService(AuthService);
