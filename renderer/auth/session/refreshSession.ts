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

const TIMEOUT_MS = 20_000;

const refreshError = (message: string, code: string, more: object = {}) =>
  Object.assign(new Error(message), { code, ...more });

async function requestToken(domain: string, refresh_token: string): Promise<TenantAnswer> {
  try {
    return await tenantRequest(domain, apiEndpoints.refreshToken, {
      body: { refresh_token },
      signal: AbortSignal.timeout(TIMEOUT_MS),
    });
  } catch (cause) {
    log.error(`[AuthService] refresh: ${(cause as Error)?.message}`);
    throw refreshError('Refresh network error', REFRESH_ERROR_CODES.NETWORK_ERROR, { cause });
  }
}

/** One request for a new session token. The request layer shares it among its callers and judges a failure. */
export async function refresh(): Promise<string> {
  const startedUnder = sessionNumber();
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
  if (sessionNumber() !== startedUnder || AppNav.Get().RefreshToken !== RefreshToken) {
    log.info('[AuthService] refresh: the session ended meanwhile; the new token is left out');
    const overtaken = new Error('Refresh cancelled: the session ended while it was in flight');
    overtaken.name = 'RefreshCancelledError';
    throw overtaken;
  }
  AppNav.Set('SessionId', access_token);
  if (refresh_token) AppNav.Set('RefreshToken', refresh_token);
  try {
    lateBound.getStore().dispatch(setSessionId(access_token));
  } catch (failure) {
    log.error(`[AuthService] refresh: ${(failure as Error)?.message}`);
  }
  return access_token;
}
