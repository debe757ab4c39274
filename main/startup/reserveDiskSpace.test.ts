import { statSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { app } from '../testing/fakeElectron';
import { temporaryFolder } from '../testing/temporaryFolder';
import { reserveDiskSpace } from './reserveDiskSpace';

const disk = vi.hoisted(() => ({ free: 2 ** 40 }));
vi.mock('electron', () => import('../testing/fakeElectron'));
vi.mock('node:fs', async (original) => ({
  ...(await original<typeof import('node:fs')>()),
  statfsSync: () => ({ bavail: disk.free, bsize: 1 }),
}));

it('the app reserves disk space while there is plenty, and frees it step by step when the disk is full', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  app.userData = temporaryFolder();
  const sizeAfter = (minutes: number) => {
    vi.advanceTimersByTime(minutes * 60_000);
    return statSync(join(app.userData, 'Host', 'room')).size / 2 ** 20;
  };
  reserveDiskSpace();
  expect([sizeAfter(0), sizeAfter(60)]).toEqual([1, 16]);
  disk.free = 0;
  expect([sizeAfter(1), sizeAfter(60)]).toEqual([15, 0]);
});
