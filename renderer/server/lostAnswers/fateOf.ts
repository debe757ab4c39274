/** What has become of a change whose request failed. */
export type Fate =
  /** The server will not have it as it is: sending it again would change nothing. */
  | 'refused'
  /** The server has not made it, and may do so when it is sent again: no session, too slow, too many requests. */
  | 'later'
  /** No answer came, or none that tells: the server may have made it all the same. */
  | 'unknown';

const LATER = [401, 408, 429];
const AWAY = [502, 503, 504];

const statusOf = (failure: unknown) => Number((failure as { status?: unknown } | null | undefined)?.status ?? 0);

/** A proxy says that there is no server behind it. */
export const isAway = (failure: unknown): boolean => AWAY.includes(statusOf(failure));

/** Tells what a failed request means for the change that it carried, by the status of the answer; 0 and none are no answer. */
export function fateOf(failure: unknown): Fate {
  const status = statusOf(failure);
  if (LATER.includes(status)) return 'later';
  return status >= 400 && status < 500 ? 'refused' : 'unknown';
}

export const isRefused = (failure: unknown): boolean => fateOf(failure) === 'refused';
