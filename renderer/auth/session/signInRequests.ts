import { authActionTypes } from '../../foundation/authActionTypes';
import { Conf } from '../../foundation/config/Conf';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import { recordEndedSession } from '../../foundation/session/endedSessions';
import { translator } from '../../foundation/text/translator';
import { apiEndpoints } from '../../server/apiEndpoints';
import { loginResponseSchema, profileResponseSchema } from '../../server/apiSchemas/signIn';
import { clearBrandingOnDomainChange } from './clearBrandingOnDomainChange';
import { endSessionsOnServers } from './endSessionsOnServers';
import { asRecord, firstText, serverErrorText } from './serverErrorText';
import { type SignedInUser, toSignedInUser } from './signedInUser';
import { type TenantResponse, tenantRequest } from './tenantRequest';

export interface SignIn {
  conf: Conf;
  user: SignedInUser;
}

/** The error of a failed sign-in. When there was no response, a plain string is thrown instead. */
export interface SignInRefusal {
  error: string;
  errorType?: string;
  errorKind?: 'expired' | 'not_authorized';
}

export interface SsoCode {
  businessId: string | number;
  providerId: string | number;
  code: string;
  state: string;
}

export interface SsoStart {
  businessId: string | number;
  providerId: string | number;
  /**
   * True when the provider's page opens in a window of the app. The host then reads the result from that window, so
   * `loopbackRedirect` is not needed.
   */
  embedded?: boolean;
  branding?: { primary_button_color?: string | null; status_success_color?: string | null } | null;
}

const DEEP_LINK_REDIRECT = 'zazizivirudivova://sso-callback';
const REFUSED_CREDENTIALS = [401, 403, 422];
const OLDEST_VERSION = '14.02';

const genericText = () => translator.__('GenericSigninError');
const refusal = (error: string | undefined, more: Omit<SignInRefusal, 'error'> = {}): SignInRefusal => ({
  // The server has responded, so the generic text, which suggests a connection problem, would be misleading.
  error: error ?? translator.__('something_went_wrong'),
  ...more,
});

/** Sends a request. When there is no response, throws a general text that tells the user what to check. */
async function ask(name: string, ...request: Parameters<typeof tenantRequest>): Promise<TenantResponse> {
  try {
    return await tenantRequest(...request);
  } catch (failure) {
    log.error(`[AuthService] ${name}: ${(failure as Error)?.message}`);
    throw genericText();
  }
}

function startAt(domain: string): void {
  clearBrandingOnDomainChange(domain);
  AppNav.Set('domain', domain);
  AppNav.Delete('SocketURL');
  AppNav.Delete('SessionHash');
}

const always = () => true;

async function loadProfile(domain: string, token: string): Promise<Record<string, unknown>> {
  const profile = await ask('profile', domain, apiEndpoints.profile, { method: 'GET', token });
  if (!profile.ok) throw refusal(firstText(profile.body.message, profile.body.error));
  const checked = profileResponseSchema.safeParse(profile.body);
  const person = checked.success ? checked.data.user : profile.body.user;
  if (!person) throw refusal(undefined);
  return asRecord(person);
}

/**
 * Completes a sign-in with a password or an external provider. If the profile can't be loaded or the user has cancelled
 * the sign-in in the meantime, ends the new session on the server.
 */
async function finish(
  domain: string,
  response: Record<string, unknown>,
  loginId: string | null,
  isWanted: () => boolean,
): Promise<SignIn> {
  const token = firstText(response.access_token);
  if (!token) throw refusal(undefined);
  const refreshToken = firstText(response.refresh_token) ?? '';
  let user: SignedInUser;
  try {
    const person = await loadProfile(domain, token);
    user = toSignedInUser({ ...response, access_token: token }, person, loginId === null);
    if (!isWanted()) throw refusal(undefined);
  } catch (failure) {
    recordEndedSession({ domain, token, refreshToken });
    void endSessionsOnServers();
    throw failure;
  }
  // The tokens are stored only after the profile was loaded, because a reload would treat stored tokens as a finished
  // sign-in.
  AppNav.Set('SessionId', token);
  AppNav.Set('RefreshToken', refreshToken);
  AppNav.Set('UserID', String(user.id));
  AppNav.Set('username', loginId ?? user.email);
  const conf = new Conf(user);
  conf.merge({ MustValidate2Fa: false, VuzirodezVersion: OLDEST_VERSION });
  conf.Save();
  return { conf, user };
}

export async function login(
  domain: string,
  email: string,
  password: string,
  isWanted: () => boolean = always,
): Promise<SignIn> {
  startAt(domain);
  log.info(`[AuthService] login ${domain}${apiEndpoints.login}`, { email, password: '******' });
  const { ok, status, body } = await ask('login', domain, apiEndpoints.login, { body: { email, password } });
  if (REFUSED_CREDENTIALS.includes(status)) {
    // With a correct password, 403 means that access is denied, for example because the account was deactivated. The
    // response then contains the reason.
    const reason = status === 403 ? serverErrorText(body) : undefined;
    const text = reason ?? translator.__('invalid_credentials');
    throw refusal(text, { errorType: authActionTypes.AUTHENTICATION_ERROR });
  }
  if (!ok) throw refusal(serverErrorText(body));
  const checked = loginResponseSchema.safeParse(body);
  return finish(domain, checked.success ? checked.data : body, email, isWanted);
}

const ssoRefusals: Record<string, () => SignInRefusal> = {
  invalid_state: () => refusal(translator.__('sso_signin_expired'), { errorKind: 'expired' }),
  invalid_code: () => refusal(translator.__('sso_signin_expired'), { errorKind: 'expired' }),
  user_not_found: () => refusal(translator.__('sso_contact_admin'), { errorKind: 'not_authorized' }),
  user_not_authorized: () => refusal(translator.__('sso_contact_admin'), { errorKind: 'not_authorized' }),
};

export async function loginSso(domain: string, sso: SsoCode, isWanted: () => boolean = always): Promise<SignIn> {
  startAt(domain);
  const { businessId: business_id, providerId: provider_id, code, state } = sso;
  log.info(`[AuthService] loginSso ${domain}${apiEndpoints.ssoExchange}`, { business_id, provider_id });
  const { ok, body } = await ask('loginSso', domain, apiEndpoints.ssoExchange, {
    body: { business_id, provider_id, code, state },
  });
  if (!ok) {
    const { code: reason, message } = asRecord(body.error);
    const known = typeof reason === 'string' && Object.hasOwn(ssoRefusals, reason) ? ssoRefusals[reason] : undefined;
    throw known?.() ?? refusal(firstText(body.error, message, body.message));
  }
  return finish(domain, body, null, isWanted);
}

const callbackPageTexts = {
  title: 'sso_success_tab_title',
  status: 'sso_success_status',
  heading: 'sso_success_heading',
  body: 'sso_success_body',
  hint: 'sso_success_hint',
  errorTitle: 'sso_error_tab_title',
  errorStatus: 'sso_error_status',
  errorHeading: 'sso_error_heading',
  errorBody: 'sso_error_body',
};

/**
 * Makes the host listen on a local address, and returns this address. After the sign-in, the provider's page opens the
 * address to send the result to the app. Undefined when the host can't listen.
 */
async function loopbackRedirect(branding: SsoStart['branding']): Promise<string | undefined> {
  const strings = Object.fromEntries(
    Object.entries(callbackPageTexts).map(([name, key]) => [name, translator.__(key)]),
  );
  const accent = firstText(branding?.primary_button_color, branding?.status_success_color);
  try {
    return firstText(
      await platform.ipc.invoke('ssoLoopbackStart', { strings, ...(accent ? { theme: { accent } } : {}) }),
    );
  } catch (failure) {
    log.error(`[AuthService] ssoInitiate: no loopback listener: ${(failure as Error)?.message}`);
    return undefined;
  }
}

export async function ssoInitiate(
  domain: string,
  start: SsoStart,
): Promise<{ authorizationUrl: string; state: string }> {
  const loopback = start.embedded ? undefined : await loopbackRedirect(start.branding);
  const initiate = (app_redirect_uri: string) =>
    ask('ssoInitiate', domain, apiEndpoints.ssoInitiate, {
      body: { business_id: start.businessId, provider_id: start.providerId, app_redirect_uri },
    });
  let response = await initiate(loopback ?? DEEP_LINK_REDIRECT);
  if (loopback && response.ok && response.body.app_redirect_uri !== loopback) {
    log.info('[AuthService] ssoInitiate: the server takes no loopback callback; using the deep link');
    response = await initiate(DEEP_LINK_REDIRECT);
  }
  const { ok, body } = response;
  if (!ok) throw refusal(firstText(body.error, asRecord(body.error).message));
  const authorizationUrl = firstText(body.authorization_url);
  const state = firstText(body.state);
  if (!authorizationUrl || !state) throw refusal(undefined);
  return { authorizationUrl, state };
}
