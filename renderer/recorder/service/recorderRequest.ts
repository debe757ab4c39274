import type { z } from 'zod';
import { newIdempotencyKey } from '../../aiNotepad/service/newIdempotencyKey';
import { log } from '../../foundation/log/log';
import { fitsSchema } from '../../server/apiSchemas/fitsSchema';
import { safeParseResponse } from '../../server/apiSchemas/schemaParts';
import type { Token } from '../../server/chatService/serviceAnswers';
import { type Method, sendRequest } from '../../server/sendRequest';
import { RecorderApiError, toRecorderApiError } from './RecorderApiError';

export type { Token };

interface RecorderRequest {
  body?: object;
  /** Idempotency key, which makes it safe to repeat the request. True means that a new key is created. */
  key?: string | true;
}

function transfer(token: Token, method: Method, path: string, { body, key }: RecorderRequest): Promise<unknown> {
  const headers = key ? { 'Idempotency-Key': key === true ? newIdempotencyKey() : key } : undefined;
  return sendRequest(token, method, path, { body, headers, preserveHttpStatus: true });
}

export function checkResponse<Schema extends z.ZodType>(
  operation: string,
  schema: Schema,
  response: unknown,
): z.output<Schema> {
  if (fitsSchema(schema, response)) return response as z.output<Schema>;
  const checked = safeParseResponse(schema, response);
  if (checked.success) return checked.data;
  throw new RecorderApiError('bad_response', `${operation}: response shape mismatch`);
}

/** Sends a request and returns the validated response. `operation` names the request in errors. */
export async function requestRecorderData<Schema extends z.ZodType>(
  operation: string,
  schema: Schema,
  token: Token,
  method: Method,
  path: string,
  request: RecorderRequest = {},
): Promise<z.output<Schema>> {
  try {
    return checkResponse(operation, schema, await transfer(token, method, path, request));
  } catch (failure) {
    throw toRecorderApiError(failure, operation);
  }
}

/** Sends a request whose response isn't needed. Throws when the request fails. */
export async function sendRecorderCommand(
  operation: string,
  token: Token,
  method: Method,
  path: string,
  request: RecorderRequest = {},
): Promise<void> {
  try {
    const response = await transfer(token, method, path, request);
    if (response === undefined) throw new RecorderApiError('bad_response', `${operation}: response shape mismatch`);
  } catch (failure) {
    throw toRecorderApiError(failure, operation);
  }
}

/**
 * Runs a function whose errors don't matter to the user. If the function fails, logs the error and returns undefined.
 */
export async function tryQuietly<Result>(operation: string, run: () => Promise<Result>): Promise<Result | undefined> {
  try {
    return await run();
  } catch (failure) {
    log.warn(`[recorderService/${operation}]`, toRecorderApiError(failure, operation).message);
    return undefined;
  }
}
