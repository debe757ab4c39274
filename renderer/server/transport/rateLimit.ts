import { clamp } from '../../../common/clamp';
import { isRecord } from '../../../common/isRecord';
import { isWithin } from '../../../common/isWithin';
export const HTTP_TOO_MANY_REQUESTS = 429;
export const REFUSED_BY_RATE_LIMIT = 'rate-limit';

/**
 * Requests about alerts and people who work alone. Such requests are never blocked after a 429, because people's safety
 * depends on them.
 */
export const RATE_LIMIT_EXEMPT_PATHS = [
  '/lone_worker',
  '/lone-worker',
  '/safety_hub',
  '/safety-hub',
  '/api/v1/alerts',
  '/m/apps/alerts',
];

const DEFAULT_WAIT_MS = 60_000;
const SHORTEST_WAIT_MS = 1000;
const LONGEST_WAIT_MS = 3_600_000;
const NOTICE_INTERVAL_MS = 600_000;

export interface RateLimitError {
  error: unknown;
  status: 429;
  retryAfterMs: number;
  refusedBy?: string;
  [field: string]: unknown;
}

interface LimitedResponse {
  headers?: Headers | Record<string, unknown> | null;
  data?: unknown;
}

function headerOf({ headers }: LimitedResponse, name: string): unknown {
  if (!headers) return undefined;
  if (typeof (headers as Headers).get === 'function') return (headers as Headers).get(name);
  return Object.entries(headers).find(([key]) => key.toLowerCase() === name)?.[1];
}

/** Converts a number of seconds or an HTTP date to the milliseconds to wait. Null for anything else. */
function waitMs(value: unknown, now: number): number | null {
  const text = String(value ?? '').trim();
  if (!text) return null;
  const seconds = Number(text);
  if (Number.isFinite(seconds)) return seconds < 0 ? null : seconds * 1000;
  const date = Date.parse(text);
  return Number.isNaN(date) ? null : date - now;
}

export function retryAfterMs(response: LimitedResponse, now: number): number {
  const body = isRecord(response.data) ? response.data : {};
  const wait = waitMs(headerOf(response, 'retry-after'), now) ?? waitMs(body.retry_after, now) ?? DEFAULT_WAIT_MS;
  return clamp(wait, SHORTEST_WAIT_MS, LONGEST_WAIT_MS);
}

export function toRateLimitError(response: LimitedResponse, text: string, now: number): RateLimitError {
  const body = isRecord(response.data) ? response.data : {};
  const refusedBy = headerOf(response, 'x-refused-by');
  return {
    ...body,
    error: body.error ?? { code: 'rate_limited', message: text },
    status: HTTP_TOO_MANY_REQUESTS,
    retryAfterMs: retryAfterMs(response, now),
    ...(typeof refusedBy === 'string' ? { refusedBy } : {}),
  };
}

/** Returns the milliseconds that the server asks to wait. Null when it doesn't ask. */
export function retryAfterMsOf(failure: unknown): number | null {
  const { retryAfterMs: wait, status } = (failure ?? {}) as { retryAfterMs?: unknown; status?: unknown };
  if (typeof wait === 'number') return wait;
  return status === HTTP_TOO_MANY_REQUESTS ? DEFAULT_WAIT_MS : null;
}

interface Hold {
  until: number;
  refusal: RateLimitError;
}

const holds = new Map<string, Hold>();
let lastNotice = 0;

const holdKey = (path: string) => path.replace(/[?#].*$/s, '');

/** Blocks a path after a 429. Returns false for paths that are never blocked. */
export function holdAfterRefusal(path: string, refusal: RateLimitError, now: number): boolean {
  const lower = path.toLowerCase();
  if (RATE_LIMIT_EXEMPT_PATHS.some((exempt) => lower.includes(exempt))) return false;
  holds.set(holdKey(path), { until: now + refusal.retryAfterMs, refusal });
  return true;
}

export function activeRefusalHold(path: string, now: number): RateLimitError | null {
  const hold = holds.get(holdKey(path));
  if (!hold) return null;
  const left = hold.until - now;
  // If more time is left than the server asked for, the system clock was set back. The path is then no longer blocked.
  if (left <= 0 || left > hold.refusal.retryAfterMs) {
    holds.delete(holdKey(path));
    return null;
  }
  return { ...hold.refusal, retryAfterMs: left };
}

export function rateLimitNoticeDue(now: number): boolean {
  if (isWithin(NOTICE_INTERVAL_MS, lastNotice, now)) return false;
  lastNotice = now;
  return true;
}

export function clearRefusalHolds(): void {
  holds.clear();
  lastNotice = 0;
}
