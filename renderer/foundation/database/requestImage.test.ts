/*
 * Checks with fake timers that `requestImage` waits for the worker and that a waiting request can
 * be cancelled.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { KV } from '../KV';
import { requestImage } from './requestImage';

afterEach(() => {
  vi.useRealTimers();
  KV.chatHistoryWorker = null;
});

it('when the worker starts, requests the images that the page still needs', async () => {
  vi.useFakeTimers();
  const asked: string[] = [];
  const ask = (key: string) => requestImage({ key, url: key, type: 'profile' } as never);
  ask('shown');
  const takeBack = ask('gone');
  await vi.advanceTimersByTimeAsync(3000);
  takeBack();
  KV.chatHistoryWorker = {
    postMessage: ({ payload }: { payload: { key: string } }) => asked.push(payload.key),
  } as never;
  // The next 250 ms retry posts 'shown'. 'later' finds the worker running and is posted at once.
  await vi.advanceTimersByTimeAsync(3000);
  ask('later');
  expect(asked).toEqual(['shown', 'later']);
});
