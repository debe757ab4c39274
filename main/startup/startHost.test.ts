/*
 * Tests separate parts of the start: second launches, the configuration, the prefilled domain and
 * the login item. The modules for links, files and the main window are mocked, so a second launch
 * is judged only by what it hands over to them. The configuration and domain tests read real files
 * from temporary folders. Results pass through the shared `hostState`, which isn't reset between
 * the tests.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { handleDeepLink } from '../links/handleDeepLink';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { app } from '../testing/fakeElectron';
import { temporaryFolder } from '../testing/temporaryFolder';
import { handleSecondLaunch } from './handleSecondLaunch';
import { filesFromArguments, openFilesWhenReady } from './hostFeatures';
import { hostState } from './hostState';
import { migrateLoginItem } from './migrateLoginItem';
import { readPrefilledDomain, sendPrefilledDomain } from './prefilledDomain';
import { readEnvironmentFile, readHostConfig } from './readHostConfig';

vi.mock('electron', () => import('../testing/fakeElectron'));
vi.mock('../links/handleDeepLink', () => ({ handleDeepLink: vi.fn() }));
vi.mock('../mainWindow/showMainWindow', () => ({ showMainWindow: vi.fn() }));
vi.mock('./hostFeatures', () => ({ filesFromArguments: vi.fn(() => []), openFilesWhenReady: vi.fn() }));

// `process.env` is shared by the tests, so a stubbed variable would otherwise reach the next one.
afterEach(() => {
  vi.unstubAllEnvs();
});

const folderWith = (name: string, content: string) => {
  const folder = temporaryFolder();
  writeFileSync(join(folder, name), content);
  return folder;
};

describe('what a second launch does while the app is already running', () => {
  it('a second launch opens the given files, whose paths are relative to its working directory', () => {
    vi.mocked(filesFromArguments).mockReturnValueOnce(['/there/a.png']);
    handleSecondLaunch(['app', 'a.png', 'zazizivirudivova://x'], '/there');
    // The program's own name is removed before the search for files, whereas `handleDeepLink`
    // receives the whole argument list.
    expect(filesFromArguments).toHaveBeenCalledWith(['a.png', 'zazizivirudivova://x'], '/there');
    expect(openFilesWhenReady).toHaveBeenCalledWith(['/there/a.png']);
    // The arguments also contain a link, but files take precedence: neither the link nor the main
    // window is opened.
    expect([vi.mocked(showMainWindow).mock.calls, vi.mocked(handleDeepLink).mock.calls]).toEqual([[], []]);
  });

  it('a second launch without files shows the main window and opens the given link', () => {
    handleSecondLaunch(['app', '--flag'], '/there');
    expect(showMainWindow).toHaveBeenCalledWith('second-instance');
    expect(handleDeepLink).toHaveBeenCalledWith(['app', '--flag']);
  });
});

describe('how the host reads its configuration', () => {
  it('the configuration is read from the environment file, but variables that are already set keep their value', () => {
    vi.stubEnv('ZEDER', 'qa');
    // Unset variables let the file supply its values, because `??=` fills only missing ones.
    // `ZEDER` is set, so "qa" wins over "production". The parser strips the quotes from "Y", which
    // therefore equals the value that turns updates on.
    vi.stubEnv('KVUPDATE', undefined);
    vi.stubEnv('BRANDKEY', undefined);
    const folder = folderWith('.env', 'BRANDKEY=vuzirodez\nZEDER=production\nKVUPDATE="Y"\n');
    readEnvironmentFile(join(folder, '.env'));
    readHostConfig();
    expect(hostState).toMatchObject({ buildEnv: 'qa', autoUpdateEnabled: true, brand: { name: 'Dadizi Desktop' } });
  });

  it('an unknown brand is replaced by the default brand, but a missing environment file is an error', () => {
    expect(() => readEnvironmentFile('/nowhere/.env')).toThrow('ENOENT');
    // This key isn't an own property of `editions`, so `readHostConfig` falls back to the current
    // edition.
    vi.stubEnv('BRANDKEY', '../evil');
    readHostConfig();
    expect(hostState.brand?.key).toBe('vuzirodez');
  });
});

it('the page gets a prefilled company domain only when the file with the domain exists', async () => {
  const send = vi.fn();
  hostState.mainWindow = { isDestroyed: () => false, webContents: { send } } as never;
  // A missing file leaves `hostState.prefilledDomain` as it was and doesn't reject.
  await readPrefilledDomain('/nowhere');
  sendPrefilledDomain();
  expect(send).not.toHaveBeenCalled();
  await readPrefilledDomain(folderWith('darazeduduziro.txt', 'acme.example'));
  sendPrefilledDomain();
  expect(send).toHaveBeenCalledWith('setPrefilledURL', 'acme.example');
});

it('the "open at login" setting stays the same when an update moves the app to another folder', () => {
  const earlier = join('/apps/VuzirOdez Desktop', 'VuzirOdez Desktop.exe');
  // A call without a path returns false, so the migration doesn't stop early. From `/apps/new`,
  // the first candidate is the running program itself and is skipped. The second is
  // `/apps/VuzirOdez Desktop/VuzirOdez Desktop.exe`, which has the setting.
  app.getLoginItemSettings.mockImplementation((options) => ({ openAtLogin: options?.path === earlier }));
  migrateLoginItem('/apps/new/VuzirOdez Desktop.exe');
  expect(app.setLoginItemSettings).toHaveBeenCalledWith({ openAtLogin: true });
  // Forgets the call of the first migration, so that the last check sees only the second one,
  // where both candidates equal the running path.
  app.setLoginItemSettings.mockClear();
  // If the app still runs from the same path, "open at login" needs no change.
  migrateLoginItem(earlier);
  expect(app.setLoginItemSettings).not.toHaveBeenCalled();
});
