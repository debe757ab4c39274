import { UNKNOWN_ERROR } from '../../foundation/errors/parseApiError';
import { isPayload, type Payload } from '../../server/chatAdapters/valueRules';
import { retryAfterMsOf } from '../../server/transport/rateLimit';

interface ErrorDetails {
  status?: number;
  retryAfterMs?: number;
  /** The message is the server's own, fit for people to read. */
  isFromServer?: boolean;
}

/** Why the recorder refused or failed, with a code that stays the same whatever the wording. */
export class RecorderApiError extends Error {
  override readonly name = 'RecorderApiError';
  readonly code: string;
  readonly status?: number;
  readonly retryAfterMs?: number;
  readonly isFromServer: boolean;

  constructor(code: string, message: string, details: ErrorDetails = {}) {
    super(message);
    this.code = code;
    this.isFromServer = details.isFromServer ?? false;
    if (details.status !== undefined) this.status = details.status;
    if (details.retryAfterMs !== undefined) this.retryAfterMs = details.retryAfterMs;
  }
}

const HTTP_UNPROCESSABLE = 422;

/** Most failures of the request layer are the answer's body itself; one without an answer wraps its cause. */
function answerOf(failure: unknown): { body?: unknown; status?: number } {
  if (!isPayload(failure)) return {};
  const response = failure.response ?? (isPayload(failure.cause) ? failure.cause.response : undefined);
  if (isPayload(response)) return { body: response.data, status: Number(response.status) || undefined };
  if ('status' in failure) return { body: failure, status: Number(failure.status) || undefined };
  return 'error' in failure ? { body: failure } : {};
}

const isText = (value: unknown): value is string => typeof value === 'string';

/** Null when the server lists no field that is wrong; nothing when the answer is none about fields. */
function firstFieldError(body: unknown): Payload | null | undefined {
  const errors = isPayload(body) ? body.errors : null;
  if (!Array.isArray(errors)) return undefined;
  const areWhole = errors.every((each) => isPayload(each) && [each.field, each.message, each.code].every(isText));
  return areWhole ? (errors[0] ?? null) : undefined;
}

function ownMessageOf(failure: unknown, operation: string): string {
  const { message } = (failure ?? {}) as { message?: unknown };
  return isText(message) && message && message !== UNKNOWN_ERROR ? message : `${operation} failed`;
}

export function toRecorderApiError(failure: unknown, operation: string): RecorderApiError {
  if (failure instanceof RecorderApiError) return failure;
  const { body, status } = answerOf(failure);
  const fieldError = status === HTTP_UNPROCESSABLE ? firstFieldError(body) : undefined;
  if (fieldError === null)
    return new RecorderApiError('validation_error', `${operation} validation failed`, { status });
  if (fieldError) {
    return new RecorderApiError(String(fieldError.code), String(fieldError.message), { status, isFromServer: true });
  }
  const details = { status, retryAfterMs: retryAfterMsOf(failure) ?? undefined };
  const error = isPayload(body) ? body.error : null;
  if (isPayload(error) && isText(error.code) && isText(error.message)) {
    return new RecorderApiError(error.code, error.message, { ...details, isFromServer: true });
  }
  return new RecorderApiError('unknown_error', ownMessageOf(failure, operation), details);
}
