import { hostTranslator } from '../../hostTranslator';

interface Reason {
  /**
   * HTTP status of the response, or a status that the host has set itself, such as 410 for an expired upload. 0 when
   * there is neither.
   */
  status?: number;
  code?: string;
  /** Milliseconds that the server asked to wait before a retry. */
  retryAfterMs?: number;
}

/**
 * A drive operation that has failed on this computer or was refused by the server. The message is shown to the user.
 */
export class NativeDriveError extends Error {
  override readonly name = 'NativeDriveError';
  readonly status: number;
  readonly code: string;
  readonly retryAfterMs: number;

  constructor(message: string, { status = 0, code = 'network', retryAfterMs = 0 }: Reason = {}) {
    super(message);
    this.status = status;
    this.code = code;
    this.retryAfterMs = retryAfterMs;
  }
}

export const interrupted = () => new NativeDriveError(hostTranslator.__('drive_host_connection_lost'));
export const cancelled = () => new NativeDriveError('Cancelled.', { code: 'cancelled' });
