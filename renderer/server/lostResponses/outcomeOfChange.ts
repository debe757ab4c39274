/** What happened to a change whose request failed. */
export type ChangeOutcome =
  /** The server has rejected the change. Sending it again would not help. */
  | 'refused'
  /**
   * The server hasn't applied the change, but may accept it later: the session had expired, the request was too slow,
   * or there were too many requests.
   */
  | 'later'
  /** There was no response, or an error such as a 500. The server may have applied the change. */
  | 'unknown';

const LATER = [401, 408, 429];
const AWAY = [502, 503, 504];

const statusOf = (failure: unknown) => Number((failure as { status?: unknown } | null | undefined)?.status ?? 0);

/** True when a proxy reports that the server behind it is unavailable. */
export const isAway = (failure: unknown): boolean => AWAY.includes(statusOf(failure));

/**
 * Derives what happened to a change from the HTTP status of its failed request. A missing status or 0 means that there
 * was no response.
 */
export function outcomeOfChange(failure: unknown): ChangeOutcome {
  const status = statusOf(failure);
  if (LATER.includes(status)) return 'later';
  return status >= 400 && status < 500 ? 'refused' : 'unknown';
}

export const isRefused = (failure: unknown): boolean => outcomeOfChange(failure) === 'refused';
