import { toServerRefusal } from './chatAdapters/failures';
import { isPayload } from './chatAdapters/valueRules';

/** The server's code, in what the request layer rejects with or in a feature's own error. */
function codeOf(failure: unknown): string {
  const code = isPayload(failure) && typeof failure.code === 'string' ? failure.code : toServerRefusal(failure).code;
  return code ?? '';
}

const says = (failure: unknown, statuses: readonly number[], codes: readonly string[]): boolean =>
  isPayload(failure) && (statuses.includes(Number(failure.status)) || codes.includes(codeOf(failure)));

/** There is no such thing, or not for this person: asking again would change nothing. */
export const isNotGiven = (failure: unknown): boolean => says(failure, [403, 404], ['forbidden', 'not_found']);

const OFF = ['app_not_enabled', 'app_not_accessible'];

/** The company doesn't have the app, or not for this person. */
export const isAppClosed = (failure: unknown): boolean => says(failure, [403], OFF);

/** The same in the server's own words alone: any other 403 may be about a single thing in the app. */
export const isAppOff = (failure: unknown): boolean => says(failure, [], OFF);

/** The server knows nothing of the kind: an older one has no such feature. */
export const isMissing = (failure: unknown): boolean =>
  isPayload(failure) && (failure.status === 404 || failure.error === 'not_found');

/** The server is an older one and has no such path. Where it has one, it names its reason for a refusal. */
export const isUnknownPath = (failure: unknown): boolean => says(failure, [404], []) && !codeOf(failure);
