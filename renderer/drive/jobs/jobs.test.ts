import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { endSession } from '../../foundation/session/sessionLife';
import { pollDriveJob } from './pollDriveJob';
import { canUndoDriveReceipt, driveBackoffMs } from './receiptRules';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A job that gives these answers one after the other; a text alone is a status, a record a refusal. */
function aJob(answers: Array<string | object>) {
  const told: unknown[] = [];
  const tell = (name: string) => (what: unknown) => void told.push([name, (what as { status: unknown }).status]);
  const job = {
    key: 'receipt',
    wanted: true,
    working: () => job.wanted && 'applying',
    read: vi.fn(async () => {
      const answer = answers.shift();
      if (typeof answer !== 'string') throw answer;
      return { status: answer };
    }),
    onProgress: tell('progress'),
    onEnd: tell('end'),
    onRetry: tell('retry'),
    onLost: tell('lost'),
  };
  return { job, told };
}

it('follows a job to its end, over failures, one loop at a time', async () => {
  const { job, told } = aJob(['applying', new Error('offline'), 'undoing', 'done', 'x']);
  const second = aJob(['done']);
  const loop = pollDriveJob(job);
  await pollDriveJob(second.job);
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

it.each([{ status: 404 }, { error: { code: 'forbidden', message: '' } }])(
  'gives up what is lost: %o',
  async (refusal) => {
    const { job, told } = aJob([refusal, 'done']);
    const loop = pollDriveJob(job);
    await vi.runAllTimersAsync();
    await loop;
    expect(told).toMatchObject([['lost', (refusal as { status?: number }).status ?? 0]]);
  },
);

it('lets the next loop begin while the end of this one is dealt with', async () => {
  const { job } = aJob(['done']);
  const next = aJob(['done']);
  const loop = pollDriveJob({ ...job, onEnd: () => pollDriveJob(next.job) });
  await vi.runAllTimersAsync();
  await loop;
  expect(next.told).toEqual([['end', 'done']]);
});

it('ends with the session, and leaves the job to the next', async () => {
  const { job, told } = aJob(['applying', 'done']);
  const ended = pollDriveJob(job);
  endSession();
  const next = aJob(['done']);
  const loop = pollDriveJob(next.job);
  await vi.runAllTimersAsync();
  await Promise.all([ended, loop]);
  expect([told, next.told]).toEqual([[], [['end', 'done']]]);
});

it('waits longer and longer, up to a quarter of a minute', () => {
  expect([0, 4, 5, 10, 15, 20, 500].map(driveBackoffMs)).toEqual([1500, 1500, 3000, 6000, 12000, 15000, 15000]);
});

it.each([
  [{ status: 'applying' }, 1, false],
  [{ status: 'done' }, 0, false],
  [{ status: 'done', undo_until: '2026-01-01T00:00:00Z' }, 1, false],
  [{ status: 'done', undo_until: '2026-01-03T00:00:00Z' }, 1, true],
  [{ status: 'failed' }, 3, true],
  [null, 3, false],
])('takes back what can be: %o with %i changed is %s', (receipt, changed, expected) => {
  expect(canUndoDriveReceipt(receipt, changed, Date.parse('2026-01-02T00:00:00Z'))).toBe(expected);
});
