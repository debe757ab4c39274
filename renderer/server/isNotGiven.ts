import { toServerRefusal } from './chatAdapters/failures';
import { isPayload } from './chatAdapters/valueRules';

/** Returns the server's error code, from an error of the request layer or a feature's own error. */
function codeOf(failure: unknown): string {
  const code = isPayload(failure) && typeof failure.code === 'string' ? failure.code : toServerRefusal(failure).code;
  return code ?? '';
}

const says = (failure: unknown, statuses: readonly number[], codes: readonly string[]): boolean =>
  isPayload(failure) && (statuses.includes(Number(failure.status)) || codes.includes(codeOf(failure)));

/** True when the item doesn't exist or the user has no access. A retry would change nothing. */
export const isNotGiven = (failure: unknown): boolean => says(failure, [403, 404], ['forbidden', 'not_found']);

const OFF = ['app_not_enabled', 'app_not_accessible'];

/** True when the user can't use the app, because the company doesn't have it or hasn't given them access. */
export const isAppClosed = (failure: unknown): boolean => says(failure, [403], OFF);

/**
 * True when the server's error code says that the user can't use the app. Without the code, a 403 may be about a single
 * item in the app.
 */
export const isAppOff = (failure: unknown): boolean => says(failure, [], OFF);

/** True when the server doesn't have the item, or when an older server doesn't have the whole feature. */
export const isMissing = (failure: unknown): boolean =>
  isPayload(failure) && (failure.status === 404 || failure.error === 'not_found');

/** True when the server is too old for the requested path. For a path that it knows, it would send an error code. */
export const isUnknownPath = (failure: unknown): boolean => says(failure, [404], []) && !codeOf(failure);
