import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { toggleUI } from '../../navigation/panelThunks';
import { setCredentials } from '../authCreators';
import { authSliceActions } from '../authSlice';
import { type HandedOverSession, loginFromMR } from '../session/oneTimeToken';
import { firstText } from '../session/refusalText';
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
  firstText(failure, (failure as { error?: unknown } | null)?.error) ?? translator.__('GenericSigninError');

const signInWith =
  (tag: string, request: () => Promise<SignIn>): AppThunk<Promise<void>> =>
  async (dispatch) => {
    dispatch(authSliceActions.loginRequest());
    try {
      const { user, conf } = await request();
      dispatch(afterlogin(user, conf));
    } catch (failure) {
      const text = textOf(failure);
      log.error(`[AuthActions] ${tag}`, text);
      dispatch(authSliceActions.setLoginError(translator.__(text)));
      throw failure;
    }
  };

/** The page shows a failure from the store; the password is not kept either way. */
export const login =
  (domain: string, loginId: string, password: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    try {
      await dispatch(signInWith('login', () => requestLogin(domain, loginId, password)));
    } catch {
      // Told in the store.
    } finally {
      dispatch(setCredentials({ password: '' }));
    }
  };

/** Rejects with the failure, so that the page can go back to its sign-in step. */
export const loginSso = (domain: string, sso: SsoCode): AppThunk<Promise<void>> =>
  signInWith('loginSso', () => requestSso(domain, sso));

export const startSso =
  (
    businessId: SsoStart['businessId'],
    providerId: SsoStart['providerId'],
    embedded = false,
    branding?: SsoStart['branding'],
  ): AppThunk<ReturnType<typeof ssoInitiate>> =>
  (_dispatch, getState) =>
    ssoInitiate(getState().auth.domain || '', { businessId, providerId, embedded, ...(branding ? { branding } : {}) });

/** A link has handed a session over to the host. Tells whether it signed the person in. */
export const trySSOLogin =
  (payload: Omit<HandedOverSession, 'domain'>): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { domain } = getState().auth;
    if (!domain) return false;
    dispatch(toggleUI());
    const signIn = await loginFromMR({ ...payload, domain });
    if (signIn) dispatch(afterlogin(signIn.user, signIn.conf));
    return Boolean(signIn);
  };
