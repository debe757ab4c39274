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

it('the dock icon bounces the requested number of times, or after a critical request until the user activates the app', () => {
  setBadge(3, true, false, 3, 'informational', 'darwin');
  vi.advanceTimersByTime(10_000);
  expect(dock.bounce.mock.calls).toEqual([['informational'], ['informational'], ['informational']]);
  setBadge(4, true, false, 1, 'critical', 'darwin');
  setBadge(5, true, false, 1, 'informational', 'darwin');
  expect(dock.bounce).toHaveBeenCalledTimes(4);
  dock.onActive();
  setBadge(5, true, false, 1, 'informational', 'darwin');
  expect(dock.bounce).toHaveBeenCalledTimes(5);
  setBadge(5, true, true, 1, 'informational', 'darwin');
  expect(dock.cancelBounce).toHaveBeenLastCalledWith(1);
  expect(dock.bounce).toHaveBeenCalledTimes(5);
});

it('the taskbar button shows the latest unread count, and not the image of an earlier count that was drawn slowly', async () => {
  const images: Array<(address: string) => void> = [];
  const overlays: unknown[] = [];
  const win = {
    on: () => {},
    flashFrame: vi.fn(),
    setOverlayIcon: (image: unknown) => overlays.push(image),
    webContents: { executeJavaScript: () => new Promise((resolve) => images.push(resolve)) },
  };
  hostState.mainWindow = win as never;
  hostState.overlayBadge = new WindowsOverlayBadge(win as never);
  for (const count of [7, 42, 0, 8]) setBadge(count, false, false, 1, 'informational', 'win32');
  setBadge(8, true, true, 1, 'informational', 'win32');
  images.forEach((arrive, index) => {
    arrive(`image ${index}`);
  });
  await vi.runAllTimersAsync();
  expect(overlays.at(-1)).toBe('image 3');
  expect(overlays).not.toContain('image 1');
  expect(win.flashFrame).toHaveBeenLastCalledWith(false);
});
