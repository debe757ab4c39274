import { REFRESH_ERROR_CODES } from '../../foundation/errors/sessionErrors';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import { sessionNumber } from '../../foundation/session/sessionLife';
import { apiEndpoints } from '../../server/apiEndpoints';
import { refreshResponseSchema } from '../../server/apiSchemas/signIn';
import { HTTP_TOO_MANY_REQUESTS, retryAfterMs } from '../../server/transport/rateLimit';
import { setSessionId } from '../authCreators';
import { type TenantAnswer, tenantRequest } from './tenantRequest';

const refreshError = (message: string, code: string, more: object = {}) =>
  Object.assign(new Error(message), { code, ...more });

async function requestToken(domain: string, refresh_token: string): Promise<TenantAnswer> {
  try {
    return await tenantRequest(domain, apiEndpoints.refreshToken, { body: { refresh_token } });
  } catch (cause) {
    log.error(`[AuthService] refresh: ${(cause as Error)?.message}`);
    throw refreshError('Refresh network error', REFRESH_ERROR_CODES.NETWORK_ERROR, { cause });
  }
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

/** A note's own window shares the session: where one window has renewed it, the old tokens of the other are refused. */
function tokenOfOtherWindow(): string | null {
  const known = AppNav.Get();
  const stored = new AppNav();
  return stored.SessionId !== known.SessionId && stored.UserID === known.UserID ? stored.SessionId : null;
}

async function renew(startedUnder: number): Promise<string> {
  if (sessionNumber() !== startedUnder) throw overtaken();
  const renewed = tokenOfOtherWindow();
  if (renewed) return takeToken(renewed);
  const { RefreshToken, Domain } = AppNav.Get();
  if (!RefreshToken) throw refreshError('No refresh_token available', REFRESH_ERROR_CODES.NO_REFRESH_TOKEN);
  if (!Domain) throw refreshError('No domain available', REFRESH_ERROR_CODES.NO_DOMAIN);
  const { ok, status, headers, body } = await requestToken(Domain, RefreshToken);
  if (!ok) {
    const wait = status === HTTP_TOO_MANY_REQUESTS && {
      retryAfterMs: retryAfterMs({ headers, data: body }, Date.now()),
    };
    throw refreshError(`Refresh rejected: ${status}`, REFRESH_ERROR_CODES.REJECTED, { status, ...wait });
  }
  const checked = refreshResponseSchema.safeParse(body.ms_response ?? body);
  if (!checked.data?.access_token) {
    throw refreshError('Refresh response missing access_token', REFRESH_ERROR_CODES.BAD_RESPONSE);
  }
  const { access_token, refresh_token } = checked.data;
  if (sessionNumber() !== startedUnder || AppNav.Get().RefreshToken !== RefreshToken) throw overtaken();
  if (refresh_token) AppNav.Set('RefreshToken', refresh_token);
  return takeToken(access_token);
}

/** One request for a new session token. The request layer shares it among its callers and judges a failure. */
export function refresh(): Promise<string> {
  const startedUnder = sessionNumber();
  const run = () => renew(startedUnder);
  return navigator.locks ? navigator.locks.request('dadizi-session-refresh', run) : run();
}
