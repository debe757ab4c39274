import fs from 'node:fs';
import { expect, test, vi } from 'vitest';
import { forgetServedFilesInMemory, isServedFile, rememberServedFile } from './servedFiles';
import { app } from './testing/fakeElectron';
import { temporaryFolder } from './testing/temporaryFolder';

vi.mock('electron', () => import('./testing/fakeElectron'));
vi.mock('node:fs', async (load) => {
  const real = await load<typeof import('node:fs')>();
  const writeFileSync = vi.fn(real.writeFileSync);
  return { ...real, writeFileSync, default: { ...real, writeFileSync } };
});

test('saves the list of allowed files again after a failed attempt', () => {
  const folder = temporaryFolder();
  app.getPath = () => folder;
  vi.mocked(fs.writeFileSync).mockImplementationOnce(() => {
    throw new Error('no space left');
  });
  rememberServedFile('/films/c.mp4');
  forgetServedFilesInMemory();
  expect(isServedFile('/films/c.mp4')).toBe(true);
});

test('if a full disk prevents saving the list of allowed files, the old list is kept', () => {
  const folder = temporaryFolder();
  app.getPath = () => folder;
  rememberServedFile('/films/a.mp4');
  forgetServedFilesInMemory();

  const write = vi.mocked(fs.writeFileSync);
  const real = write.getMockImplementation();
  write.mockImplementation((path) => {
    real?.(path, '');
    throw Object.assign(new Error('no space left'), { code: 'ENOSPC' });
  });
  rememberServedFile('/films/b.mp4');
  forgetServedFilesInMemory();
  expect(isServedFile('/films/a.mp4')).toBe(true);
});
