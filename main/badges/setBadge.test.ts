import { beforeEach, expect, it, vi } from 'vitest';

const dock = vi.hoisted(() => ({ bounce: vi.fn(), cancelBounce: vi.fn(), onActive: () => {} }));
vi.mock('electron', () => ({
  app: {
    dock,
    getPath: () => '/tmp',
    getAppPath: () => '/app',
    setBadgeCount: vi.fn(),
    on: (_event: string, listener: () => void) => {
      dock.onActive = listener;
    },
  },
  ipcMain: {},
  nativeImage: {
    createFromPath: (path: string) => ({ path, isEmpty: () => false, setTemplateImage() {}, resize: () => ({ path }) }),
    createFromDataURL: (address: string) => address,
  },
}));

import { hostState } from '../startup/hostState';
import { setBadge } from './setBadge';
import { WindowsOverlayBadge } from './WindowsOverlayBadge';

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  dock.bounce.mockReturnValue(1);
});

it('bounces the dock, but never over a critical bounce', () => {
  setBadge(3, true, false, 'informational', 'darwin');
  setBadge(4, true, false, 'critical', 'darwin');
  setBadge(5, true, false, 'informational', 'darwin');
  expect(dock.bounce).toHaveBeenCalledTimes(2);
  dock.onActive();
  setBadge(5, true, false, 'informational', 'darwin');
  expect(dock.bounce).toHaveBeenCalledTimes(3);
  setBadge(5, true, true, 'informational', 'darwin');
  expect(dock.cancelBounce).toHaveBeenLastCalledWith(1);
  expect(dock.bounce).toHaveBeenCalledTimes(3);
});

it('ends with the overlay of the last count, however late its picture comes', async () => {
  const pictures: Array<(address: string) => void> = [];
  const overlays: unknown[] = [];
  const win = {
    on: () => {},
    flashFrame: vi.fn(),
    setOverlayIcon: (image: unknown) => overlays.push(image),
    webContents: { executeJavaScript: () => new Promise((resolve) => pictures.push(resolve)) },
  };
  hostState.mainWindow = win as never;
  hostState.overlayBadge = new WindowsOverlayBadge(win as never);
  for (const count of [7, 42, 0, 8]) setBadge(count, false, false, 'informational', 'win32');
  setBadge(8, true, true, 'informational', 'win32');
  pictures.forEach((arrive, index) => {
    arrive(`picture ${index}`);
  });
  await vi.runAllTimersAsync();
  expect(overlays.at(-1)).toBe('picture 3');
  expect(overlays).not.toContain('picture 1');
  expect(win.flashFrame).toHaveBeenLastCalledWith(false);
});
