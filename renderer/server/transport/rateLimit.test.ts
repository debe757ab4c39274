// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import { failingChanged } from '../connectivity/commonSlice';
import { clearRefusalHolds, holdAfterRefusal, rateLimitNoticeDue, retryAfterMs } from './rateLimit';
import { retryWithBackoff } from './retryWithBackoff';

// The blocked paths and the time of the last notice are kept in the module, so they would carry
// over from one test to the next.
beforeEach(() => {
  vi.useFakeTimers();
  clearRefusalHolds();
});
afterEach(() => vi.useRealTimers());

/**
 * A whole second, because an HTTP date has no milliseconds. The date 30 seconds later therefore
 * gives exactly 30,000 ms.
 */
const now = Date.UTC(2026, 0, 1);

// The limits are one second and one hour: 0 is raised to 1000 ms, and 7200 seconds are cut to
// 3,600,000 ms. "soon" is neither a number nor a date, so the body decides. With no information at
// all, the wait is one minute.
it.each([
  [{ 'Retry-After': '120' }, {}, 120_000],
  [{ 'retry-after': '0' }, {}, 1000],
  [{ 'retry-after': '7200' }, {}, 3_600_000],
  [{ 'retry-after': new Date(now + 30_000).toUTCString() }, {}, 30_000],
  [{ 'retry-after': 'soon' }, { retry_after: 5 }, 5000],
  [{}, {}, 60_000],
])('reads the waiting time from the headers %j or the body %j', (headers, data, expected) => {
  expect(retryAfterMs({ headers, data }, now)).toBe(expected);
});

it('after a 429, never blocks requests that concern people’s safety, and notifies the user at most every ten minutes', () => {
  const refusal = { error: 'x', status: 429 as const, retryAfterMs: 1000 };
  expect(holdAfterRefusal('/apps/SAFETY_HUB/x', refusal, now)).toBe(false);
  // The order of the calls matters, because each true result starts a new interval. The refused
  // call at 599,999 ms doesn't, so the notice is due again 1 ms later.
  expect([rateLimitNoticeDue(now), rateLimitNoticeDue(now + 599_999), rateLimitNoticeDue(now + 600_000)]).toEqual([
    true,
    false,
    true,
  ]);
});

it('retries a failed request, and after a 429 calls `reprobe` when the waiting time is over', async () => {
  const attempt = vi.fn().mockRejectedValueOnce('a').mockRejectedValueOnce('b').mockResolvedValue('there');
  const result = retryWithBackoff({ attempt });
  // Covers exactly the first two default delays, 2000 and 8000 ms, after which the third attempt
  // succeeds.
  await vi.advanceTimersByTimeAsync(10_000);
  await expect(result).resolves.toBe('there');

  const reprobe = vi.fn();
  // Without `retryAfterMs`, a 429 counts as a request to wait 60,000 ms. The retries end at once,
  // and only `reprobe` follows.
  await expect(retryWithBackoff({ attempt: () => Promise.reject({ status: 429 }), reprobe })).resolves.toBeUndefined();
  await vi.advanceTimersByTimeAsync(59_999);
  expect(reprobe).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(reprobe).toHaveBeenCalledTimes(1);
});

it('repeats a failed request as soon as an outage is over, but after the next one only when the delay has passed', async () => {
  const attempt = vi.fn().mockRejectedValueOnce('down').mockRejectedValueOnce('down').mockResolvedValue('there');
  const result = retryWithBackoff({ attempt, delays: [20_000, 20_000] });
  // In the first round, the end of the outage cuts the delay short, and the count rises from 1 to
  // 2. In the second round it stays at 2, because only one delay may end early.
  for (const attempts of [1, 2]) {
    store.dispatch(failingChanged({ isFailing: true }));
    await vi.advanceTimersByTimeAsync(1000);
    expect(attempt).toHaveBeenCalledTimes(attempts);
    store.dispatch(failingChanged({ isFailing: false }));
    await vi.advanceTimersByTimeAsync(1000);
    expect(attempt).toHaveBeenCalledTimes(2);
  }
  await vi.advanceTimersByTimeAsync(20_000);
  await expect(result).resolves.toBe('there');
});
