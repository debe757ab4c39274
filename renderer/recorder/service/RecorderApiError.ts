import { type ApiFailure, readApiFailure } from '../../server/readApiFailure';

/** Why the recorder refused or failed, with a code that stays the same whatever the wording. */
export class RecorderApiError extends Error {
  override readonly name = 'RecorderApiError';
  readonly code: string;
  readonly status?: number;
  readonly retryAfterMs?: number;
  /** The message is the server's own, fit for people to read. */
  readonly isFromServer: boolean;

  constructor(code: string, message: string, details: Partial<ApiFailure> = {}) {
    super(message);
    this.code = code;
    this.isFromServer = details.isFromServer ?? false;
    if (details.status !== undefined) this.status = details.status;
    if (details.retryAfterMs !== undefined) this.retryAfterMs = details.retryAfterMs;
  }
}

export function toRecorderApiError(failure: unknown, operation: string): RecorderApiError {
  if (failure instanceof RecorderApiError) return failure;
  const read = readApiFailure(failure, operation);
  return new RecorderApiError(read.code, read.message, read);
}
