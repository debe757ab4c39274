import { hostTranslator } from '../../hostTranslator';

interface Reason {
  /** HTTP status of the answer; 0 when there was none. */
  status?: number;
  code?: string;
  /** How long the server asked to wait. */
  retryAfterMs?: number;
  /** The parsed body of a refusal. */
  details?: unknown;
}

/** A drive operation that failed on this computer or was refused; the message is for the person. */
export class NativeDriveError extends Error {
  override readonly name = 'NativeDriveError';
  readonly status: number;
  readonly code: string;
  readonly retryAfterMs: number;
  readonly details: unknown;

  constructor(message: string, { status = 0, code = 'network', retryAfterMs = 0, details = null }: Reason = {}) {
    super(message);
    this.status = status;
    this.code = code;
    this.retryAfterMs = retryAfterMs;
    this.details = details;
  }
}

export const interrupted = () => new NativeDriveError(hostTranslator.__('drive_host_connection_lost'));
export const cancelled = () => new NativeDriveError('Cancelled.', { code: 'cancelled' });
