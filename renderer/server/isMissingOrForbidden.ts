import { toServerRefusal } from './chatAdapters/failures';
import { isPayload } from './chatAdapters/valueRules';

function codeOf(failure: unknown): string {
  const code = isPayload(failure) && typeof failure.code === 'string' ? failure.code : toServerRefusal(failure).code;
  return code ?? '';
}

const says = (failure: unknown, statuses: readonly number[], codes: readonly string[]): boolean =>
  isPayload(failure) && (statuses.includes(Number(failure.status)) || codes.includes(codeOf(failure)));

/** True when the item doesn't exist or the user has no access. A retry would change nothing. */
export const isMissingOrForbidden = (failure: unknown): boolean =>
  says(failure, [403, 404], ['forbidden', 'not_found']);

const OFF = ['app_not_enabled', 'app_not_accessible'];

/** True when the company doesn't have a feature, such as the recorder, or the user has no access to the feature. */
export const isAppClosed = (failure: unknown): boolean => says(failure, [403], OFF);

/**
 * Like `isAppClosed`, but checks only the error code. The status 403 isn't enough, because it may concern only a single
 * item, such as a note.
 */
export const isAppOff = (failure: unknown): boolean => says(failure, [], OFF);

/** True when the server doesn't have the item, or when an older server doesn't have the whole feature. */
export const isMissing = (failure: unknown): boolean =>
  isPayload(failure) && (failure.status === 404 || failure.error === 'not_found');

/** True when the server is too old to know the requested path. All other 404 responses contain an error code. */
export const isUnknownPath = (failure: unknown): boolean => says(failure, [404], []) && !codeOf(failure);
