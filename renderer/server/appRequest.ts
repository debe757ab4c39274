import { z } from 'zod';
import { authActionTypes } from '../foundation/authActionTypes';
import { UNKNOWN_ERROR } from '../foundation/errors/parseApiError';
import { SESSION_REFRESH_UNAVAILABLE } from '../foundation/errors/sessionErrors';
import { KV } from '../foundation/KV';
import { translator } from '../foundation/text/translator';
import { optionalText, safeParseResponse, text } from './apiSchemas/schemaParts';
import { isPayload } from './chatAdapters/valueRules';
import type { Token } from './chatService/serviceAnswers';
import { type Method, sendRequest } from './sendRequest';

const UNREACHABLE = 'request_unreachable';
const UNSUPPORTED = 'request_unsupported';
const FAILED = 'request_failed';

/** The error of a request from the Today panel or the calendar. Its message can be shown to the user. */
export class AppRequestError extends Error {
  /** The HTTP status. 0 when none is known. */
  readonly status: number;
  /** The server's error code, or `SESSION_REFRESH_UNAVAILABLE`. Empty when there is none. */
  readonly code: string;

  constructor(message: string, status = 0, code = '') {
    super(message);
    this.status = status;
    this.code = code;
  }

  /**
   * True when the user has no access or the item doesn't exist. False when only the session token couldn't be
   * refreshed.
   */
  get isForbidden(): boolean {
    return [401, 403, 404].includes(this.status) && this.code !== SESSION_REFRESH_UNAVAILABLE;
  }
}

const errorResponse = z.object({
  error: z.union([text, z.object({ message: optionalText, code: optionalText })]),
});

/** Messages for errors without a text from the server. Keyed by the request layer's error code. */
const ownWords = new Map<unknown, string>([
  [UNKNOWN_ERROR, FAILED],
  [authActionTypes.SERVER_DOWN_ERROR, UNREACHABLE],
  [SESSION_REFRESH_UNAVAILABLE, UNREACHABLE],
]);

export function toAppRequestError(failure: unknown): AppRequestError {
  if (failure instanceof AppRequestError) return failure;
  const rejection = isPayload(failure) ? failure : {};
  const isWellFormed = rejection.status === undefined || typeof rejection.status === 'number';
  const status = isWellFormed ? Number(rejection.status ?? 0) : 0;
  const told = errorResponse.safeParse((isWellFormed ? rejection.data : null) ?? rejection);
  const error = told.success ? told.data.error : {};
  const { message, code } = typeof error === 'string' ? { message: error, code: '' } : error;
  const ownCode = rejection.errorType === SESSION_REFRESH_UNAVAILABLE ? SESSION_REFRESH_UNAVAILABLE : '';
  const isWordless = !message || ownWords.has(rejection.errorType) || ownWords.has(message);
  const own = ownWords.get(rejection.errorType) ?? ownWords.get(message) ?? FAILED;
  return new AppRequestError(isWordless ? translator.__(own) : message, status, code || ownCode);
}

/**
 * Sends a request from the Today panel or the calendar. Rejects with an `AppRequestError`. With an `idempotencyKey`,
 * the server applies a change only once, even if the request arrives twice.
 */
export async function appRequest<Schema extends z.ZodType>(
  path: string,
  token: Token,
  schema: Schema,
  method: Lowercase<Method> = 'get',
  body?: unknown,
  idempotencyKey?: string,
): Promise<z.infer<Schema>> {
  try {
    const headers = idempotencyKey ? { 'Idempotency-Key': idempotencyKey } : undefined;
    const options = { body, headers, rawAnswer: true, preserveHttpStatus: true };
    const response = KV.isServerDown ? undefined : await sendRequest(token, method, path, options);
    if (response === undefined) throw new AppRequestError(translator.__(UNREACHABLE));
    const checked = safeParseResponse(schema, response);
    if (!checked.success) throw new AppRequestError(translator.__(UNSUPPORTED));
    return checked.data;
  } catch (failure) {
    throw toAppRequestError(failure);
  }
}
