import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import { app } from '../testing/fakeElectron';
import { temporaryFolder } from '../testing/temporaryFolder';
import { applyLoginItem, firstRunMarker } from './loginItem';

vi.mock('electron', () => import('../testing/fakeElectron'));

beforeEach(() => {
  app.userData = join(temporaryFolder(), 'VuzirOdez Desktop');
  app.isPackaged = true;
  app.setLoginItemSettings.mockClear();
});

it('start-at-login is set to its default only once, so that the user’s own choice is kept', () => {
  const applied = () => app.setLoginItemSettings.mock.calls.map(([settings]) => settings.openAtLogin);
  const service = () => JSON.parse(readFileSync(join(app.userData, 'settings.json'), 'utf8'));
  applyLoginItem({ openAtLogin: true, firstRun: true, chosen: false }, 'win32');
  expect([applied(), firstRunMarker.exists(), service()]).toEqual([[true], true, { AutoLaunch: true }]);
  applyLoginItem({ openAtLogin: false, firstRun: false, chosen: true }, 'win32');
  applyLoginItem({ openAtLogin: true, firstRun: true, chosen: false }, 'win32');
  expect([applied(), service()]).toEqual([[true, false], { AutoLaunch: false }]);
});

it.each([
  ['linux', false, 0],
  ['win32', true, 0],
  ['linux', true, 1],
] as const)(
  'for an unpackaged app on %s (setting changed by the user: %s), the login item is set %i times',
  (platform, chosen, times) => {
    app.isPackaged = false;
    applyLoginItem({ openAtLogin: true, firstRun: false, chosen }, platform);
    expect(app.setLoginItemSettings).toHaveBeenCalledTimes(times);
  },
);
