import { authActionTypes } from '../../foundation/authActionTypes';
import { UNKNOWN_ERROR } from '../../foundation/errors/parseApiError';
import { SESSION_REFRESH_UNAVAILABLE } from '../../foundation/errors/sessionErrors';
import { translator } from '../../foundation/text/translator';
import type { ServerRefusal } from './records';
import { filledTextOrNull, isPayload, nonBlankOrNull, type Payload } from './valueRules';

/** True when the error is an internal code, not a message for users. */
const isWordless = ({ error, errorType }: Payload): boolean =>
  error === UNKNOWN_ERROR || error === authActionTypes.SERVER_DOWN_ERROR || errorType === SESSION_REFRESH_UNAVAILABLE;

/** Returns the server's error code and message. Where the message is null, callers show one of their own. */
export function toServerRefusal(failure: unknown): ServerRefusal {
  const error = isPayload(failure) && !isWordless(failure) ? failure.error : null;
  if (!isPayload(error)) return { code: null, message: nonBlankOrNull(error) };
  return { code: typeof error.code === 'string' ? error.code : null, message: nonBlankOrNull(error.message) };
}

export const failureWords = (failure: unknown): string =>
  toServerRefusal(failure).message ?? translator.__('something_went_wrong');

/** Returns a short description of an error for the log. */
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
