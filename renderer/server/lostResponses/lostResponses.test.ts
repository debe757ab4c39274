/*
 * Checks what becomes of a change when its request fails: whether it is sent again, looked up on
 * the server or reported as failed. Tests with long waits use fake timers and must advance the
 * clock before they await the result, or they would hang. `KV.isServerDown` is shared by the
 * tests, so a test that sets it must also reset it.
 */
import { expect, it, onTestFinished, test, vi } from 'vitest';
import { KV } from '../../foundation/KV';
import { endSession } from '../../foundation/session/sessionLife';
import { outcomeOfChange } from './outcomeOfChange';
import { postOrFind } from './postOrFind';
import { sendOrFind } from './sendOrFind';
import { repeatUntilKnown, sendUntilKnown } from './sendUntilKnown';

// After a 5xx status or no status at all, the server may have applied the change. 401, 408 and 429
// are the 4xx statuses here that don't count as a refusal.
it.each([
  [400, 'refused'],
  [401, 'later'],
  [404, 'refused'],
  [408, 'later'],
  [409, 'refused'],
  [429, 'later'],
  [500, 'unknown'],
  [503, 'unknown'],
  [undefined, 'unknown'],
])('counts a change that fails with status %s as "%s"', (status, fate) => {
  expect(outcomeOfChange({ status })).toBe(fate);
});

/**
 * The wait of one millisecond lets the retry run with real timers.
 */
const limited = { status: 429, retryAfterMs: 1 };

test('sends a change again after a 429, without checking whether it was applied', async () => {
  const isTaken = vi.fn();
  const send = vi.fn().mockRejectedValueOnce(limited).mockResolvedValue('made');
  expect(await sendUntilKnown({ tag: '[test]', send, isTaken })).toBe('made');
  // Adds one more failure before the lasting result `made`, so the second function has to retry as
  // well.
  send.mockRejectedValueOnce(limited);
  expect(await repeatUntilKnown({ tag: '[test]', send })).toBe('made');
  expect(isTaken).not.toHaveBeenCalled();
});

// The two 422 cases differ just in what the check finds. If it finds nothing, the caller must get
// the original failure.
test.each([
  ['lost response', {}, true],
  ['refused duplicate', { status: 422 }, true],
  ['refusal', { status: 422 }, false],
])('after a %s, checks whether the server has applied the change', async (_what, failure, isThere) => {
  const sending = sendOrFind(
    () => Promise.reject(failure),
    async () => (isThere ? 'made' : null),
  );
  // The `catch` turns a rejection into a value, so that one expectation covers both outcomes.
  expect(await sending.catch((told) => told)).toBe(isThere ? 'made' : failure);
});

// This test uses real timers. If either function waited the 60 seconds that the server asks for,
// the test would time out.
test('reports at once that the server is too busy, instead of waiting for minutes', async () => {
  const busy = { status: 429, retryAfterMs: 60_000 };
  const find = vi.fn();
  await expect(repeatUntilKnown({ tag: '[test]', send: () => Promise.reject(busy) })).rejects.toBe(busy);
  const post = () => Promise.reject(busy);
  await expect(postOrFind({ key: 'x', post, known: () => null, find })).rejects.toBe(busy);
  expect(find).not.toHaveBeenCalled();
});

test('after an outage, retries a message that had to wait for the previous one', async () => {
  vi.useFakeTimers();
  // Runs even when an expectation fails, so that the fake clock doesn't leak into the tests that
  // need real timers.
  onTestFinished(() => void vi.useRealTimers());
  const sentAt = performance.now();
  KV.isServerDown = true;
  const first = repeatUntilKnown({ tag: '[test]', send: async () => 'first', sentAt });
  await vi.advanceTimersByTimeAsync(90_000);
  KV.isServerDown = false;
  await vi.advanceTimersByTimeAsync(1000);
  expect(await first).toBe('first');
  // This message has the same `sentAt` as the first, so it is already over 90 seconds old at its
  // first attempt. The 502 must still lead to a retry, because that time was spent waiting for the
  // server and the first message.
  const send = vi.fn().mockRejectedValueOnce({ status: 502 }).mockResolvedValue('second');
  const second = repeatUntilKnown({ tag: '[test]', send, sentAt }).catch(() => 'given up');
  await vi.advanceTimersByTimeAsync(5000);
  expect(await second).toBe('second');
});

test('does not send a change that the user cancels while the server is down', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  KV.isServerDown = true;
  let isWanted = true;
  const send = vi.fn();
  const sending = repeatUntilKnown({ tag: '[test]', send, isWanted: () => isWanted }).catch(() => 'cancelled');
  // Cancelled after the call, while the change is already waiting for the server. The server comes
  // back below, and still nothing may be sent.
  isWanted = false;
  await vi.advanceTimersByTimeAsync(1000);
  KV.isServerDown = false;
  expect(await sending).toBe('cancelled');
  expect(send).not.toHaveBeenCalled();
});

test('keeps sending a message for a minute while there is no response', async () => {
  // Ending the session resets the time at which the last message was sent. Otherwise, the time limit would depend on
  // the previous test.
  endSession();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const backAt = Date.now() + 60_000;
  // Fails with 504 until 60 seconds have passed. Advancing the clock by 70 seconds leaves time for
  // a pause that began shortly before, and for the attempt after it.
  const send = async () => (Date.now() < backAt ? Promise.reject({ status: 504 }) : 'sent');
  const sending = repeatUntilKnown({ tag: '[test]', send, sentAt: performance.now() }).catch(() => 'given up');
  await vi.advanceTimersByTimeAsync(70_000);
  expect(await sending).toBe('sent');
});

test('reports a lost POST request within seconds after the end of an outage', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const startedAt = Date.now();
  // A check that fails says nothing about the post, whereas null means that the server answered
  // and doesn't have it.
  const find = async () => {
    if (Date.now() - startedAt < 8000) throw new Error('offline');
    return null;
  };
  const post = () => Promise.reject(new Error('offline'));
  const told = postOrFind({ key: 'y', post, known: () => null, find }).catch(() => Date.now() - startedAt);
  await vi.advanceTimersByTimeAsync(60_000);
  // With checks after 0.5 seconds and then every 3 seconds, those at 0.5, 3.5 and 6.5 seconds
  // fail. Those at 9.5, 12.5 and 15.5 seconds return null, and the third null ends the search,
  // just below this limit.
  expect(await told).toBeLessThan(16_000);
});
