import { authActionTypes } from '../../foundation/authActionTypes';
import { UNKNOWN_ERROR } from '../../foundation/errors/parseApiError';
import { SESSION_REFRESH_UNAVAILABLE } from '../../foundation/errors/sessionErrors';
import { translator } from '../../foundation/text/translator';
import type { ServerRefusal } from './records';
import { filledTextOrNull, isPayload, nonBlankOrNull, type Payload } from './valueRules';

/** The request layer's own names for failures without any word of the server: nothing for people to read. */
const isWordless = ({ error, errorType }: Payload): boolean =>
  error === UNKNOWN_ERROR || error === authActionTypes.SERVER_DOWN_ERROR || errorType === SESSION_REFRESH_UNAVAILABLE;

/** What the server said when it refused a request; callers have words of their own for null. */
export function toServerRefusal(failure: unknown): ServerRefusal {
  const error = isPayload(failure) && !isWordless(failure) ? failure.error : null;
  if (!isPayload(error)) return { code: null, message: nonBlankOrNull(error) };
  return { code: typeof error.code === 'string' ? error.code : null, message: nonBlankOrNull(error.message) };
}

/** What to tell people of a failure, even where the server said nothing. */
export const failureWords = (failure: unknown): string =>
  toServerRefusal(failure).message ?? translator.__('something_went_wrong');

/** A few words about a failure, for the log. */
export function describeFailure(failure: unknown): string {
  const { code } = toServerRefusal(failure);
  if (code) return code;
  if (failure instanceof Error) {
    return failure.name && failure.name !== 'Error' ? `${failure.name}: ${failure.message}` : failure.message;
  }
  if (!isPayload(failure)) return 'failed';
  if (typeof failure.status === 'number') return `status ${failure.status}`;
  return filledTextOrNull(failure.errorType) ?? 'failed';
}
