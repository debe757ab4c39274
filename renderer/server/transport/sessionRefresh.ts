import { MINUTE_MS } from '../../../common/durations';
import { monotonicTime } from '../../../common/monotonicTime';
import { parseApiError } from '../../foundation/errors/parseApiError';
import { isLoggedOut, isSessionOver, SESSION_REFRESH_UNAVAILABLE } from '../../foundation/errors/sessionErrors';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import { atSessionEnd, sessionNumber } from '../../foundation/session/sessionLife';
import { translator } from '../../foundation/text/translator';
import { clearRefusalHolds, retryAfterMsOf } from './rateLimit';
import { HttpFailure } from './sendHttp';

/** If the session ends during a token refresh, the new token is ignored. */
export {
  endSession as resetSessionRefresh,
  sessionNumber as refreshGeneration,
} from '../../foundation/session/sessionLife';

/**
 * Requests to these paths are not repeated with a new token, because they refresh the token or end the session
 * themselves.
 */
const UNCURABLE_PATHS = ['/api/v1/auth/refresh', '/api/v1/auth/logout'];

let inFlight: Promise<string> | null = null;
let refreshableFrom = 0;
/**
 * The result of this page's last token refresh. `wasStored` is true when another window had already refreshed the
 * token. That token may have expired since.
 */
const renewed = { count: 0, token: '', wasStored: false, at: 0 };
/** True when the new token can't have expired yet. The computer may have slept since the refresh. */
const isRenewedNow = () => !renewed.wasStored && monotonicTime() - renewed.at < MINUTE_MS;

atSessionEnd(() => {
  inFlight = null;
  refreshableFrom = 0;
  clearRefusalHolds();
});

async function forceLogoutWithToast(): Promise<void> {
  try {
    const store = lateBound.getStore();
    const { notifySessionExpired, logout } = lateBound.getAuthActions();
    if (isLoggedOut(store.getState())) return;
    store.dispatch(notifySessionExpired(translator.__('authSessionError')));
    await store.dispatch(logout(false));
  } catch (failure) {
    log.error(`[transactions] forceLogoutWithToast: ${(failure as Error)?.message}`);
  }
}

async function refresh(): Promise<string> {
  const startedUnder = sessionNumber();
  const stored = new AppNav().SessionId;
  try {
    const token = await lateBound.getAuthService().refresh();
    Object.assign(renewed, { count: renewed.count + 1, token, wasStored: token === stored, at: monotonicTime() });
    return token;
  } catch (failure) {
    const wait = retryAfterMsOf(failure);
    if (wait !== null && sessionNumber() === startedUnder) refreshableFrom = monotonicTime() + wait;
    if (sessionNumber() === startedUnder && isSessionOver(failure)) await forceLogoutWithToast();
    throw failure;
  }
}

/** Refreshes the token. Requests that need a new token at the same time share one refresh. */
export function refreshSessionOnce(): Promise<string> {
  if (inFlight) return inFlight;
  if (monotonicTime() < refreshableFrom) return Promise.reject(new Error('Refresh is waiting out a rate limit'));
  const running = refresh().finally(() => {
    if (inFlight === running) inFlight = null;
  });
  inFlight = running;
  return running;
}

function unavailable() {
  const left = refreshableFrom - monotonicTime();
  return {
    error: 'Session refresh temporarily unavailable',
    errorType: SESSION_REFRESH_UNAVAILABLE,
    status: 401,
    ...(left > 0 ? { retryAfterMs: left } : {}),
  };
}

/**
 * Number of times that a request is sent with a new token. Otherwise, a slow upload that the server always refuses would
 * be repeated forever.
 */
const MOST_REPEATS = 3;

const isExpired = (failure: unknown) => failure instanceof HttpFailure && failure.response.status === 401;

/** Sends a request by calling `attempt`. If the token has expired, calls it again with a new token. */
export async function withSessionRefresh<Result>(
  path: string,
  token: string | null | undefined,
  attempt: (token: string | null | undefined) => Promise<Result>,
): Promise<Result> {
  const startedUnder = sessionNumber();
  // An authentication error signs the user out, so it is thrown only if the session is still the same as at the start
  // of the request.
  const expired = () => (sessionNumber() === startedUnder ? parseApiError(401) : unavailable());
  let known = renewed.count;
  try {
    return await attempt(token);
  } catch (failure) {
    if (!isExpired(failure)) throw failure;
  }
  if (!token || !path.startsWith('/api/v1/') || UNCURABLE_PATHS.some((uncurable) => path.startsWith(uncurable))) {
    throw expired();
  }
  for (let repeats = 1; ; repeats += 1) {
    if (sessionNumber() !== startedUnder) throw unavailable();
    let current: string;
    try {
      // Another request may have refreshed the token before this 401 arrived. That token is then used.
      current = renewed.count > known ? renewed.token : await refreshSessionOnce();
    } catch (failure) {
      throw isSessionOver(failure) ? expired() : unavailable();
    }
    if (sessionNumber() !== startedUnder) throw unavailable();
    known = renewed.count;
    try {
      return await attempt(current);
    } catch (failure) {
      if (!isExpired(failure)) throw failure;
      if (repeats >= MOST_REPEATS || (known === renewed.count && isRenewedNow())) throw expired();
    }
  }
}
