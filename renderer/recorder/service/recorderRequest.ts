import type { z } from 'zod';
import { newIdempotencyKey } from '../../aiNotepad/service/newIdempotencyKey';
import { log } from '../../foundation/log/log';
import { fitsSchema } from '../../server/apiSchemas/fitsSchema';
import { readAnswer } from '../../server/apiSchemas/schemaParts';
import type { Token } from '../../server/chatService/serviceAnswers';
import { type Method, sendRequest } from '../../server/sendRequest';
import { RecorderApiError, toRecorderApiError } from './RecorderApiError';

export type { Token };

interface RecorderRequest {
  body?: object;
  /** Makes the write safe to repeat; true takes a fresh key. */
  key?: string | true;
}

function transfer(token: Token, method: Method, path: string, { body, key }: RecorderRequest): Promise<unknown> {
  const headers = key ? { 'Idempotency-Key': key === true ? newIdempotencyKey() : key } : undefined;
  return sendRequest(token, method, path, { body, headers, preserveHttpStatus: true });
}

export function checkAnswer<Schema extends z.ZodType>(
  operation: string,
  schema: Schema,
  answer: unknown,
): z.output<Schema> {
  if (fitsSchema(schema, answer)) return answer as z.output<Schema>;
  const checked = readAnswer(schema, answer);
  if (checked.success) return checked.data;
  throw new RecorderApiError('bad_response', `${operation}: response shape mismatch`);
}

/** Sends a request under the name of its operation and gives the checked answer. */
export async function askRecorder<Schema extends z.ZodType>(
  operation: string,
  schema: Schema,
  token: Token,
  method: Method,
  path: string,
  request: RecorderRequest = {},
): Promise<z.output<Schema>> {
  try {
    return checkAnswer(operation, schema, await transfer(token, method, path, request));
  } catch (failure) {
    throw toRecorderApiError(failure, operation);
  }
}

/** Sends a request of which only the end matters. No answer at all means that it was never sent. */
export async function tellRecorder(
  operation: string,
  token: Token,
  method: Method,
  path: string,
  request: RecorderRequest = {},
): Promise<void> {
  try {
    const answer = await transfer(token, method, path, request);
    if (answer === undefined) throw new RecorderApiError('bad_response', `${operation}: response shape mismatch`);
  } catch (failure) {
    throw toRecorderApiError(failure, operation);
  }
}

/** For what may fail unseen: the failure is logged, and nothing given. */
export async function tryQuietly<Result>(operation: string, run: () => Promise<Result>): Promise<Result | undefined> {
  try {
    return await run();
  } catch (failure) {
    log.warn(`[recorderService/${operation}]`, toRecorderApiError(failure, operation).message);
    return undefined;
  }
}
