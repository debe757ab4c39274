import { REFRESH_ERROR_CODES } from '../../foundation/errors/sessionErrors';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import { sessionNumber } from '../../foundation/session/sessionLife';
import { claimRefreshToken, tabUserId } from '../../foundation/session/tabUserId';
import { apiEndpoints } from '../../server/apiEndpoints';
import { refreshResponseSchema } from '../../server/apiSchemas/signIn';
import { HTTP_TOO_MANY_REQUESTS, retryAfterMs } from '../../server/transport/rateLimit';
import { signOutTab } from '../actions/signOutTab';
import { setSessionId } from '../authCreators';
import { asRecord } from './serverErrorText';
import { type TenantResponse, tenantRequest } from './tenantRequest';

const refreshError = (message: string, code: string, more: object = {}) =>
  Object.assign(new Error(message), { code, ...more });

async function ask(
  domain: string,
  path: string,
  request: Parameters<typeof tenantRequest>[2],
): Promise<TenantResponse> {
  try {
    return await tenantRequest(domain, path, request);
  } catch (cause) {
    log.error(`[AuthService] refresh: ${(cause as Error)?.message}`);
    throw refreshError('Refresh network error', REFRESH_ERROR_CODES.NETWORK_ERROR, { cause });
  }
}

function rejected({ status, headers, body }: TenantResponse, code: string = REFRESH_ERROR_CODES.REJECTED): Error {
  const wait = status === HTTP_TOO_MANY_REQUESTS && { retryAfterMs: retryAfterMs({ headers, data: body }, Date.now()) };
  return refreshError(`Refresh rejected: ${status}`, code, { status, ...wait });
}

function overtaken(): Error {
  log.info('[AuthService] refresh: the session ended meanwhile; the new token is left out');
  const failure = new Error('Refresh cancelled: the session ended while it was in flight');
  failure.name = 'RefreshCancelledError';
  return failure;
}

function takeToken(token: string): string {
  AppNav.Set('SessionId', token);
  try {
    lateBound.getStore().dispatch(setSessionId(token));
  } catch (failure) {
    log.error(`[AuthService] refresh: ${(failure as Error)?.message}`);
  }
  return token;
}

/** Returns the stored token if another window of the same user has renewed it, otherwise null. */
function tokenOfOtherWindow(): string | null {
  const known = AppNav.Get();
  const stored = new AppNav();
  return stored.SessionId !== known.SessionId && stored.UserID === known.UserID ? stored.SessionId : null;
}

/**
 * Returns true for a token of this tab's user, and false for an expired one. If the token belongs to another user,
 * whose tab shares the local storage, signs out this tab and throws.
 */
async function isOwn(token: string, startedUnder: number): Promise<boolean> {
  const person = tabUserId();
  if (person === null) return true;
  const response = await ask(AppNav.Get().Domain, apiEndpoints.profile, { method: 'GET', token });
  if (sessionNumber() !== startedUnder) throw overtaken();
  if (response.status === 401) return false;
  // Keeps the user signed in when the profile can't be loaded. The default code, `REJECTED`, would end the session
  // after a 403, for example.
  if (!response.ok) throw rejected(response, REFRESH_ERROR_CODES.BAD_RESPONSE);
  const { user, user_profile } = asRecord(response.body.ms_response ?? response.body);
  const { id } = asRecord(user ?? asRecord(user_profile).minimal_profile);
  if (!id) throw refreshError('The profile names nobody', REFRESH_ERROR_CODES.BAD_RESPONSE);
  if (String(id) === person) return true;
  lateBound.getStore().dispatch(signOutTab());
  throw overtaken();
}

async function renew(startedUnder: number): Promise<string> {
  if (sessionNumber() !== startedUnder) throw overtaken();
  const renewed = tokenOfOtherWindow();
  if (renewed && (await isOwn(renewed, startedUnder))) return takeToken(renewed);
  const { RefreshToken, Domain } = new AppNav();
  if (!RefreshToken) throw refreshError('No refresh_token available', REFRESH_ERROR_CODES.NO_REFRESH_TOKEN);
  if (!Domain) throw refreshError('No domain available', REFRESH_ERROR_CODES.NO_DOMAIN);
  const response = await ask(Domain, apiEndpoints.refreshToken, { body: { refresh_token: RefreshToken } });
  if (!response.ok) throw rejected(response);
  const checked = refreshResponseSchema.safeParse(response.body.ms_response ?? response.body);
  if (!checked.data?.access_token) {
    throw refreshError('Refresh response missing access_token', REFRESH_ERROR_CODES.BAD_RESPONSE);
  }
  const { access_token, refresh_token } = checked.data;
  if (new AppNav().RefreshToken !== RefreshToken) throw overtaken();
  // Stores the new refresh token even if it belongs to the user of another tab, because the old one is no longer valid.
  if (refresh_token) AppNav.Set('RefreshToken', refresh_token);
  if (sessionNumber() !== startedUnder) throw overtaken();
  if (!(await isOwn(access_token, startedUnder))) {
    throw refreshError('The new access_token is refused', REFRESH_ERROR_CODES.BAD_RESPONSE);
  }
  claimRefreshToken(refresh_token ?? RefreshToken);
  return takeToken(access_token);
}

/** Requests a new session token. A lock prevents several windows from doing so at the same time. */
export function refresh(): Promise<string> {
  const startedUnder = sessionNumber();
  const run = () => renew(startedUnder);
  return navigator.locks ? navigator.locks.request('dadizi-session-refresh', run) : run();
}
