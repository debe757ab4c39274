/*
 * Tests the polling loop and the receipt rules with fake timers, so the waits between requests
 * take no real time. Each fake job takes its responses from an array and logs its callbacks in
 * `told`, which the tests compare with the expected order. The fake jobs share the key `receipt`,
 * so a poll that is still running blocks the next one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { endSession } from '../../foundation/session/sessionLife';
import { pollDriveJob } from './pollDriveJob';
import { canUndoDriveReceipt, driveBackoffMs } from './receiptRules';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Returns a job with the given responses to its status requests. A string is a status, and an object is an error. */
function aJob(responses: Array<string | object>) {
  const told: unknown[] = [];
  // Responses and errors both carry a `status`, so one function can log all four callbacks.
  const tell = (name: string) => (what: unknown) => void told.push([name, (what as { status: unknown }).status]);
  const job = {
    key: 'receipt',
    wanted: true,
    working: () => job.wanted && 'applying',
    read: vi.fn(async () => {
      const response = responses.shift();
      if (typeof response !== 'string') throw response;
      return { status: response };
    }),
    onProgress: tell('progress'),
    onEnd: tell('end'),
    onRetry: tell('retry'),
    onLost: tell('lost'),
  };
  return { job, told };
}

it('polls a job until it ends, even if a request fails, and never runs two polls with the same key', async () => {
  // The `x` after `done` would add a second `end` entry if the loop kept reading.
  const { job, told } = aJob(['applying', new Error('offline'), 'undoing', 'done', 'x']);
  const second = aJob(['done']);
  const loop = pollDriveJob(job);
  // The first poll takes the key before its first wait, so this call returns at once.
  await pollDriveJob(second.job);
  // One millisecond less than the first wait, which also precedes the first request.
  await vi.advanceTimersByTimeAsync(1499);
  expect(job.read).not.toHaveBeenCalled();
  await vi.runAllTimersAsync();
  await loop;
  expect(told).toEqual([
    ['progress', 'applying'],
    ['retry', 0],
    ['progress', 'undoing'],
    ['end', 'done'],
  ]);
  expect(second.job.read).not.toHaveBeenCalled();
});

// The second refusal has only an error code, so its logged status is 0.
it.each([{ status: 404 }, { error: { code: 'forbidden', message: '' } }])(
  'stops polling when the job no longer exists or the user has no access to it: %o',
  async (refusal) => {
    const { job, told } = aJob([refusal, 'done']);
    const loop = pollDriveJob(job);
    await vi.runAllTimersAsync();
    await loop;
    expect(told).toMatchObject([['lost', (refusal as { status?: number }).status ?? 0]]);
  },
);

it('can poll the same job again as soon as `onEnd` is called', async () => {
  const { job } = aJob(['done']);
  const next = aJob(['done']);
  // The loop awaits the promise from `onEnd`, so `await loop` covers both polls. If the key were
  // released only after `onEnd`, the inner poll would return without a request.
  const loop = pollDriveJob({ ...job, onEnd: () => pollDriveJob(next.job) });
  await vi.runAllTimersAsync();
  await loop;
  expect(next.told).toEqual([['end', 'done']]);
});

it('stops polling at sign-out, and the next session can poll the same job', async () => {
  const { job, told } = aJob(['applying', 'done']);
  const ended = pollDriveJob(job);
  // The first poll is still waiting here. When it wakes, its symbol is gone from the map, so it
  // sends no request, and it leaves the key of the newer poll alone.
  endSession();
  const next = aJob(['done']);
  const loop = pollDriveJob(next.job);
  await vi.runAllTimersAsync();
  await Promise.all([ended, loop]);
  expect([told, next.told]).toEqual([[], [['end', 'done']]]);
});

it('polls less and less often, but at least every 15 seconds', () => {
  // Attempt 10 gives 1500 * 2 ** 2 = 6000. Attempt 20 would give 24000 and is cut to 15000.
  expect([0, 4, 5, 10, 15, 20, 500].map(driveBackoffMs)).toEqual([1500, 1500, 3000, 6000, 12000, 15000, 15000]);
});

// The time passed as `now` lies between the two `undo_until` values. The failed job has none, so
// its changes count as undoable.
it.each([
  [{ status: 'applying' }, 1, false],
  [{ status: 'done' }, 0, false],
  [{ status: 'done', undo_until: '2026-01-01T00:00:00Z' }, 1, false],
  [{ status: 'done', undo_until: '2026-01-03T00:00:00Z' }, 1, true],
  [{ status: 'failed' }, 3, true],
  [null, 3, false],
])('a tidy-up with the result %o and %i moved files can be undone: %s', (receipt, changed, expected) => {
  expect(canUndoDriveReceipt(receipt, changed, Date.parse('2026-01-02T00:00:00Z'))).toBe(expected);
});
