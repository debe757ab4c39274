import type { ApiFailure, FieldError } from '../../server/readApiFailure';

type Details = Pick<ApiFailure, 'status' | 'fieldErrors' | 'retryAfterMs'>;

/** Why the notepad refused or failed, with a code that stays the same whatever the wording. */
export class AiNotepadApiError extends Error {
  override readonly name = 'AiNotepadApiError';
  readonly code: string;
  /** Absent when there was no answer. */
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

/** The server's own words; empty when it had none, and callers then show theirs. */
export const apiErrorMessage = (error: unknown): string =>
  error instanceof AiNotepadApiError && error.code !== 'unknown_error' ? error.message : '';
