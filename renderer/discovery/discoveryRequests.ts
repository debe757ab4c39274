/*
 * Gives discovery requests a common time limit and a common form for failures, which callers
 * receive as values and reduce to the errors that the state can hold.
 */
import type { DiscoveryError } from './discoverySlice';

type FailureReason = 'not_found' | 'rate_limited' | 'unreachable';
export interface DiscoveryFailure {
  ok: false;
  reason: FailureReason;
  /** The HTTP status. Undefined when the server didn't respond. */
  status?: number;
}

const TIMEOUT_MS = 10_000;

/**
 * The signal comes after the options, so it replaces any signal that the caller passes.
 */
export const fetchWithTimeout = (address: string, options: RequestInit = {}): Promise<Response> =>
  fetch(address, { ...options, signal: AbortSignal.timeout(TIMEOUT_MS) });

/**
 * A body that isn't valid JSON becomes an empty object, which leaves the decision to the schema
 * check.
 */
export const readJsonBody = (response: Response): Promise<unknown> => response.json().catch(() => ({}));

export const discoveryFailure = (reason: FailureReason, status?: number): DiscoveryFailure => ({
  ok: false,
  reason,
  ...(status === undefined ? {} : { status }),
});

export function failureReasonOfStatus(status: number): FailureReason {
  if (status === 404) return 'not_found';
  return status === 429 ? 'rate_limited' : 'unreachable';
}

/**
 * `not_found` becomes `unreachable`, because DiscoveryError has no value for it.
 */
export const lookupErrorOf = (reason: FailureReason): DiscoveryError =>
  reason === 'rate_limited' ? reason : 'unreachable';
