import fs from 'node:fs';
import { expect, test, vi } from 'vitest';
import { grantFileAccess, isFileAccessGranted, reloadGrantedFiles } from './grantedFiles';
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
  grantFileAccess('/films/c.mp4');
  reloadGrantedFiles();
  expect(isFileAccessGranted('/films/c.mp4')).toBe(true);
});

test('if a full disk prevents saving the list of allowed files, the old list is kept', () => {
  const folder = temporaryFolder();
  app.getPath = () => folder;
  grantFileAccess('/films/a.mp4');
  reloadGrantedFiles();

  const write = vi.mocked(fs.writeFileSync);
  const real = write.getMockImplementation();
  write.mockImplementation((path) => {
    real?.(path, '');
    throw Object.assign(new Error('no space left'), { code: 'ENOSPC' });
  });
  grantFileAccess('/films/b.mp4');
  reloadGrantedFiles();
  expect(isFileAccessGranted('/films/a.mp4')).toBe(true);
});
