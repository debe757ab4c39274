import { authActionTypes } from '../authActionTypes';

export const REFRESH_ERROR_CODES = {
  NO_REFRESH_TOKEN: 'NO_REFRESH_TOKEN',
  NO_DOMAIN: 'NO_DOMAIN',
  NETWORK_ERROR: 'REFRESH_NETWORK_ERROR',
  REJECTED: 'REFRESH_REJECTED',
  BAD_RESPONSE: 'REFRESH_BAD_RESPONSE',
} as const;

/**
 * The error of a request whose session token couldn't be renewed, for example without a network. The user stays signed
 * in.
 */
export const SESSION_REFRESH_UNAVAILABLE = 'SESSION_REFRESH_UNAVAILABLE';

const ENDING_STATUSES = [400, 401, 403];

/** True when the error of a token refresh means that the user must sign in again. */
export function isSessionOver(error: unknown): boolean {
  const { code, status } = (error ?? {}) as { code?: unknown; status?: unknown };
  if (code === REFRESH_ERROR_CODES.NO_REFRESH_TOKEN || code === REFRESH_ERROR_CODES.NO_DOMAIN) return true;
  return code === REFRESH_ERROR_CODES.REJECTED && ENDING_STATUSES.includes(status as number);
}

/**
 * True before a sign-in and after a sign-out. Also true during a sign-out, although the store still contains the token
 * then.
 */
export function isLoggedOut(state: unknown): boolean {
  const auth = (state as { auth?: { sessionId?: unknown; logoutInProgress?: unknown } } | null)?.auth;
  return Boolean(auth) && (!auth?.sessionId || auth.logoutInProgress === true);
}

export const isAuthError = (error: unknown): boolean =>
  (error as { errorType?: unknown } | null)?.errorType === authActionTypes.AUTHENTICATION_ERROR;
