import { type ApiFailure, readApiFailure } from '../../server/readApiFailure';

/**
 * An error of a request to the recorder. Callers should check its `code`, because the wording of the message can
 * change.
 */
export class RecorderApiError extends Error {
  override readonly name = 'RecorderApiError';
  readonly code: string;
  readonly status?: number;
  readonly retryAfterMs?: number;
  /** True when the message comes from the server and can be shown to the user. */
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
