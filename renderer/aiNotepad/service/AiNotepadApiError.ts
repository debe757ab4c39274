import type { ApiFailure, FieldError } from '../../server/readApiFailure';

type Details = Pick<ApiFailure, 'status' | 'fieldErrors' | 'retryAfterMs'>;

/** Error of a notepad request. Its code stays the same when the message is reworded. */
export class AiNotepadApiError extends Error {
  override readonly name = 'AiNotepadApiError';
  readonly code: string;
  /**
   * HTTP status. Undefined when there was no response, and when the app itself has rejected the request or the
   * response.
   */
  readonly status?: number;
  readonly fieldErrors?: FieldError[];
  readonly retryAfterMs?: number;

  constructor(code: string, message: string, details: Details = {}) {
    super(message);
    this.code = code;
    if (details.status !== undefined) this.status = details.status;
    if (details.fieldErrors !== undefined) this.fieldErrors = details.fieldErrors;
    if (details.retryAfterMs !== undefined) this.retryAfterMs = details.retryAfterMs;
  }
}

/**
 * Returns the error's message. Empty for errors without a known code, such as a lost connection, so that callers show
 * their own text.
 */
export const apiErrorMessage = (error: unknown): string =>
  error instanceof AiNotepadApiError && error.code !== 'unknown_error' ? error.message : '';
