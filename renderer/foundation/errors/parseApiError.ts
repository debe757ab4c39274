/*
 * Reduces a failed request to a text and a type that the page can act on. A status of 401 or 504
 * has a fixed result, a response object is searched for details, and anything else stays an
 * unknown error.
 */
import { isRecord } from '../../../common/isRecord';
import { authActionTypes } from '../authActionTypes';
import { navigationActionTypes } from '../navigationActionTypes';
import { translator } from '../text/translator';

export const UNKNOWN_ERROR = 'UNKNOWN_ERROR';

interface ApiError {
  /** A text to show, or a code such as `UNKNOWN_ERROR`. */
  error: string;
  errorType: string;
}

interface Refusal {
  error_code?: unknown;
  status?: unknown;
  message?: unknown;
}

/** Converts an HTTP status or the server's error response into the page's error format. */
export function parseApiError(value: unknown): ApiError {
  let error = UNKNOWN_ERROR;
  let errorType = 'UE';
  // `Number` also accepts the string "401".
  if (Number(value) === 401) {
    error = translator.__('authSessionError');
    errorType = authActionTypes.AUTHENTICATION_ERROR;
  } else if (value === 504) {
    error = authActionTypes.SERVER_DOWN_ERROR;
    errorType = authActionTypes.SERVER_DOWN_ERROR;
  } else if (isRecord(value)) {
    // `access` is read after `error`, so its type wins when both are objects. Its message replaces
    // the earlier one only if it isn't empty.
    for (const refusal of [value.error, value.access].filter(isRecord) as Refusal[]) {
      errorType = String(refusal.error_code || (refusal.status ?? ''));
      if (refusal.message) error = String(refusal.message);
    }
  }
  // Checked last, because the text decides here whatever code or status the server sent.
  if (error.includes('Duplicate request')) errorType = authActionTypes.DUPLICATE_REQ_ERROR;
  return { error, errorType: errorType || navigationActionTypes.GENERIC_ERROR };
}
