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

it('sets start-at-login to its default on the first run only, and never after the user’s own choice', () => {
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
  'on %s, an app that runs from source (the user has just changed the setting: %s) changes its login item %i times',
  (platform, chosen, times) => {
    app.isPackaged = false;
    applyLoginItem({ openAtLogin: true, firstRun: false, chosen }, platform);
    expect(app.setLoginItemSettings).toHaveBeenCalledTimes(times);
  },
);
