import { UNKNOWN_ERROR } from '../foundation/errors/parseApiError';
import { isPayload } from './chatAdapters/valueRules';
import { retryAfterMsOf } from './transport/rateLimit';

export interface FieldError {
  field: string;
  message: string;
  code: string;
}

/** Describes why a request of the recorder or the AI notepad has failed. */
export interface ApiFailure {
  /** The server's error code. Unlike the message, it never changes. */
  code: string;
  message: string;
  status?: number;
  retryAfterMs?: number;
  fieldErrors?: FieldError[];
  /** True when the message comes from the server and is meant for users. */
  isFromServer: boolean;
}

const HTTP_UNPROCESSABLE = 422;

/**
 * Returns the body and the status of a failed response. Most errors of the request layer are the response's body
 * itself. Other errors contain the response in `response` or in their cause.
 */
function responseOf(failure: unknown): { body?: unknown; status?: number } {
  if (!isPayload(failure)) return {};
  const response = failure.response ?? (isPayload(failure.cause) ? failure.cause.response : undefined);
  if (isPayload(response)) return { body: response.data, status: Number(response.status) || undefined };
  if ('status' in failure) return { body: failure, status: Number(failure.status) || undefined };
  return 'error' in failure ? { body: failure } : {};
}

const isText = (value: unknown): value is string => typeof value === 'string';

/** Returns the errors of single fields, for example in a form. Undefined when the response contains none. */
function fieldErrorsOf(body: unknown): FieldError[] | undefined {
  const errors = isPayload(body) ? body.errors : null;
  if (!Array.isArray(errors)) return undefined;
  const areWhole = errors.every((each) => isPayload(each) && [each.field, each.message, each.code].every(isText));
  return areWhole ? errors : undefined;
}

function ownMessageOf(failure: unknown, operation: string): string {
  const { message } = (failure ?? {}) as { message?: unknown };
  return isText(message) && message && message !== UNKNOWN_ERROR ? message : `${operation} failed`;
}

export function readApiFailure(failure: unknown, operation: string): ApiFailure {
  const { body, status } = responseOf(failure);
  const fieldErrors = status === HTTP_UNPROCESSABLE ? fieldErrorsOf(body) : undefined;
  if (fieldErrors) {
    const [first] = fieldErrors;
    const code = first?.code ?? 'validation_error';
    const message = first?.message ?? `${operation} validation failed`;
    return { code, message, status, fieldErrors, isFromServer: Boolean(first) };
  }
  const details = { status, retryAfterMs: retryAfterMsOf(failure) ?? undefined };
  const error = isPayload(body) ? body.error : null;
  if (isPayload(error) && isText(error.code) && isText(error.message)) {
    return { ...details, code: error.code, message: error.message, isFromServer: true };
  }
  return { ...details, code: 'unknown_error', message: ownMessageOf(failure, operation), isFromServer: false };
}
