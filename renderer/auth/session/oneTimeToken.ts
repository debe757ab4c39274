import { withCacheBuster } from '../../foundation/addresses';
import { Conf } from '../../foundation/config/Conf';
import { urlScheme } from '../../foundation/identity/appIdentity';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import { recordEndedSession } from '../../foundation/session/endedSessions';
import { fetchHeaders } from '../../server/transport/requestHeaders';
import { endSessionsOnServers } from './endSessionsOnServers';
import { handleResponse } from './olderEndpoints';
import { asRecord, firstText } from './serverErrorText';
import type { SignedInUser } from './signedInUser';
import type { SignIn } from './signInRequests';
import { responseTimeout } from './tenantRequest';

export interface HandedOverSession {
  sessionID?: string;
  userName?: string;
  userID?: string | number;
  domain: string;
}

/** False for links whose token is empty or the word "undefined" or "null". */
export const carriesToken = ({ sessionID }: Pick<HandedOverSession, 'sessionID'>): boolean =>
  !!sessionID && !['undefined', 'null'].includes(sessionID);

/**
 * True when the server has signed in the account that the link names and the user has accepted. Compares the email
 * addresses, or the IDs if the link contains no email address.
 */
function isNamed({ userName = '', userID = '' }: HandedOverSession, { email, id }: SignedInUser): boolean {
  if (userName.includes('@')) return userName.trim().toLowerCase() === String(email).trim().toLowerCase();
  return String(userID) === String(id);
}

/** Sends a request with the session token from the sign-in link. */
function ask(domain: string, path: string, query: Record<string, string>, token: string): Promise<Response> {
  const address = `${urlScheme}://${domain}${path}?${new URLSearchParams(query)}`;
  return fetch(withCacheBuster(address), { headers: fetchHeaders(token), signal: responseTimeout() });
}

function configurationOf(user: SignedInUser, settings: Record<string, unknown>): Conf {
  const conf = new Conf(user);
  conf.merge({
    ...(settings.two_factor_auth ? { MustValidate2Fa: true } : {}),
    twoFactorAuth: settings.two_factor_auth || null,
    enable2FASettings: settings.enable_two_fa_settings === 'true',
    authValidity: settings.auth_validity || 0,
    UrlFor2Fa: settings.auth_url || '',
    MinPasswordLength: settings.min_password_length || 5,
    PasswordComplexity: settings.password_complexity || 'AC',
    VuzirodezVersion: settings.vuzirodez_version || '14.02',
  });
  return conf;
}

/**
 * Signs in with the session token of a link. Returns undefined if the sign-in has failed, or if the user has cancelled
 * it or started another one.
 */
export async function loginFromMR(
  session: HandedOverSession,
  isWanted: () => boolean = () => true,
): Promise<SignIn | undefined> {
  const { sessionID = '', userName = '', userID = '' } = session;
  if (!carriesToken(session)) {
    log.info('[AuthService] loginFromMR: link carries no session token; ignored');
    return undefined;
  }
  try {
    const domain = session.domain.replace(/^https?:\/\//, '').replace(/(?<!\\)\\+$/, '');
    const asked = await ask(
      domain,
      '/api/one_time_token.json',
      { user_email: userName, domain_url: domain, user_id: String(userID) },
      sessionID,
    );
    const token = firstText(asRecord(asRecord(await asked.json()).ms_response).token);
    if (!token) throw new Error('no one-time token');
    const payload = await handleResponse(
      await ask(domain, '/api/login_via_one_time_token.json', { login_token: token }, sessionID),
    );
    if (payload?.error) throw payload;
    const user = payload?.user as SignedInUser | undefined;
    if (!user) throw { error: 'no user' };
    const isOther = !isNamed(session, user);
    if (isOther || !isWanted()) {
      recordEndedSession({ domain, token: user.session_id, refreshToken: null });
      void endSessionsOnServers();
      throw { error: isOther ? 'the link brings another account' : 'the person has signed in meanwhile' };
    }
    // The configuration is saved before the token. Otherwise, if the app were closed in between, the next start would
    // not require the two-factor check.
    const conf = configurationOf(user, asRecord(payload?.configurations));
    conf.Save();
    platform.ipc.send('setLoginCookie', domain, user.session_id);
    const values = {
      SessionId: user.session_id,
      SessionHash: user.session_hash,
      UserID: user.id,
      domain,
      SocketURL: user.push_secondary_url,
      username: user.email,
    };
    for (const [key, value] of Object.entries(values)) AppNav.Set(key, String(value ?? ''));
    return { conf, user };
  } catch (failure) {
    const { message, error } = asRecord(failure) as { message?: string; error?: string };
    log.error(`[AuthService] loginFromMR: ${message ?? error}`);
    return undefined;
  }
}
