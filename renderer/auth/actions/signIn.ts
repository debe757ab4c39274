import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { toggleUI } from '../../navigation/panelThunks';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { setCredentials } from '../authCreators';
import { authSliceActions } from '../authSlice';
import { type HandedOverSession, loginFromMR } from '../session/oneTimeToken';
import { firstText } from '../session/serverErrorText';
import {
  login as requestLogin,
  loginSso as requestSso,
  type SignIn,
  type SsoCode,
  type SsoStart,
  ssoInitiate,
} from '../session/signInRequests';
import { afterlogin } from './afterlogin';

const textOf = (failure: unknown) =>
  firstText(failure, toServerRefusal(failure).message) ?? translator.__('GenericSigninError');

let attempts = 0;

/** Called when the user cancels or leaves a sign-in. A late response must not open the app afterwards. */
export function cancelSignIn(): void {
  attempts += 1;
}

/** Starts a sign-in. The returned function returns true until the user cancels this sign-in or starts another one. */
function beginSignIn(): () => boolean {
  cancelSignIn();
  const own = attempts;
  return () => attempts === own;
}

const signInWith =
  (tag: string, request: (isWanted: () => boolean) => Promise<SignIn>): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const isWanted = beginSignIn();
    dispatch(authSliceActions.loginRequest());
    try {
      const { user, conf } = await request(isWanted);
      dispatch(afterlogin(user, conf));
    } catch (failure) {
      const text = textOf(failure);
      log.error(`[AuthActions] ${tag}`, text);
      if (isWanted()) dispatch(authSliceActions.setLoginError(translator.__(text)));
      throw failure;
    }
  };

/** Signs in with a password. An error is stored for the sign-in page. The password is always deleted from the store. */
export const login =
  (domain: string, loginId: string, password: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    try {
      await dispatch(signInWith('login', (isWanted) => requestLogin(domain, loginId, password, isWanted)));
    } catch {
      // Nothing to do: `signInWith` has stored the error, and the sign-in page shows it.
    } finally {
      dispatch(setCredentials({ password: '' }));
    }
  };

/** Signs in with an external provider. Rejects after an error, so that the page can show the sign-in options again. */
export const loginSso = (domain: string, sso: SsoCode): AppThunk<Promise<void>> =>
  signInWith('loginSso', (isWanted) => requestSso(domain, sso, isWanted));

export const startSso =
  (
    businessId: SsoStart['businessId'],
    providerId: SsoStart['providerId'],
    embedded = false,
    branding?: SsoStart['branding'],
  ): AppThunk<ReturnType<typeof ssoInitiate>> =>
  (_dispatch, getState) =>
    ssoInitiate(getState().auth.domain || '', { businessId, providerId, embedded, ...(branding ? { branding } : {}) });

/** Signs in with a session that the host received from a link. The window is blocked until the server responds. */
export const trySSOLogin =
  (payload: Omit<HandedOverSession, 'domain'>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { domain } = getState().auth;
    if (!domain) return;
    const isWanted = beginSignIn();
    dispatch(toggleUI(false));
    const signIn = await loginFromMR({ ...payload, domain }, isWanted);
    if (!isWanted()) return;
    dispatch(toggleUI());
    if (signIn) dispatch(afterlogin(signIn.user, signIn.conf));
    // The previous session may have ended for this sign-in, so the user must notice the failure. The message stays
    // until they close it.
    else showToast('sign_in_link_failed', 'error', { autoClose: false });
  };
