/*
 * Tests the first-start prompts and the wrapper around the native module with a small fake of
 * Electron. The fake records the requested devices and counts the notifications in one shared
 * object. Before each test, a new user data folder stands for a new installation, because the
 * marker files are stored there.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, describe, expect, it, vi } from 'vitest';

/**
 * vi.mock is moved above the imports, so the state that its factory uses must be hoisted too.
 */
const system = vi.hoisted(() => ({ userData: '', status: 'granted', asked: [] as string[], notified: 0 }));
vi.mock('electron', () => ({
  app: { getPath: () => system.userData },
  ipcMain: {},
  shell: {},
  desktopCapturer: { getSources: async () => [] },
  systemPreferences: {
    getMediaAccessStatus: () => system.status,
    // push returns the new length of the array, so this records the device and also answers true.
    askForMediaAccess: async (device: string) => system.asked.push(device) > 0,
  },
  Notification: class {
    static isSupported = () => true;
    on() {}
    show() {
      system.notified++;
    }
  },
}));

import { hostState } from '../startup/hostState';
import { createNotificationPermission } from './createNotificationPermission';
import { requestNotificationPermissionOnce, runFirstLaunchPermissions } from './firstLaunchPermissions';

const sent: unknown[][] = [];
const main = { isDestroyed: () => false, webContents: { send: (...values: unknown[]) => sent.push(values) } };

beforeEach(() => {
  if (system.userData) rmSync(system.userData, { recursive: true });
  Object.assign(system, { userData: mkdtempSync(join(tmpdir(), 'permissions-')), asked: [], notified: 0 });
  // The array is emptied in place because the fake window keeps adding to this same array.
  sent.length = 0;
  hostState.mainWindow = main as never;
});

it('on macOS, the user is asked only once per installation for the permissions that meetings need, and the page is told which ones are missing', async () => {
  system.status = 'not-determined';
  // On another platform, nothing may be asked and no marker written; a marker would make the next
  // call skip its prompts.
  await runFirstLaunchPermissions(() => main as never, 'linux');
  expect(system.asked).toEqual([]);
  await runFirstLaunchPermissions(() => main as never, 'darwin');
  // The second run finds the marker of the first, so the microphone appears only once in the list.
  await runFirstLaunchPermissions(() => main as never, 'darwin');
  expect(system.asked).toEqual(['microphone']);
  // The fake's status stays 'not-determined' even after the request, so both permissions are
  // reported as missing.
  expect(sent).toEqual([['show-permissions-dialog', { mic: 'not-determined', screen: 'not-determined' }]]);
});

it.each([
  ['not-determined', 1, true],
  ['denied', 0, true],
  ['unknown', 0, false],
] as const)(
  'when the notification permission is "%s", the app shows %i welcome notifications, and later starts skip the permission check: %s',
  async (status, welcomes, marked) => {
    const permission = {
      getStatus: async () => status,
      requestAuthorization: async () => true,
      openSettings: async () => true,
    };
    await requestNotificationPermissionOnce(permission, 'darwin');
    const marker = join(system.userData, 'notification-permission-requested.json');
    expect([system.notified, existsSync(marker)]).toEqual([welcomes, marked]);
    // The stored status is the one from before the request, even in the case where authorization
    // is then granted.
    if (marked) expect(JSON.parse(readFileSync(marker, 'utf8')).status).toBe(status);
  },
);

describe('the notification permission', () => {
  const create = (addon: object | null, kernelRelease = '21.6.0', openExternal = vi.fn(async () => {})) => ({
    openExternal,
    ...createNotificationPermission({
      platform: 'darwin',
      loadAddon: () => addon as never,
      openExternal,
      kernelRelease,
    }),
  });

  it('the notification permission counts as unknown when the native module is missing or does not respond in time', async () => {
    vi.useFakeTimers();
    // This module never calls back, so only the time limit of 5000 ms can settle the promise.
    const status = create({ getStatus: () => {} }).getStatus();
    await vi.advanceTimersByTimeAsync(5000);
    await expect(status).resolves.toBe('unknown');
    vi.useRealTimers();
    expect(await create(null).getStatus()).toBe('unknown');
    expect(await create({ getStatus: (done: (status: string) => void) => done('authorized') }).getStatus()).toBe(
      'authorized',
    );
  });

  it.each([
    ['21.6.0', 'com.apple.preference.notifications'],
    ['22.1.0', 'com.apple.Notifications-Settings.extension'],
  ])('on macOS with kernel %s, the right settings page for notifications opens', async (kernelRelease, pane) => {
    // No native module is given here, which shows that the settings open without one.
    const { openSettings, openExternal } = create(null, kernelRelease);
    expect(await openSettings()).toBe(true);
    expect(openExternal).toHaveBeenCalledWith(`x-apple.systempreferences:${pane}`);
  });
});
