import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { Writable } from 'node:stream';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { cancelDownload, isDownloading, startDownload } from '../downloads/startDownload';
import { getEditorWindowManager } from '../screencapture/editor/editorWindows';
import { hostState } from '../startup/hostState';
import { app, autoUpdater, BrowserWindow, dialog } from '../testing/fakeElectron';
import { temporaryFolder } from '../testing/temporaryFolder';
import { configureUpdater } from './configureUpdater';
import { installerPath, removeEarlierInstallers } from './downloadInstaller';
import { installOnQuit } from './installOnQuit';
import { requestCheck } from './requestCheck';
import { cancelRestart, restart, restartToUpdate } from './restartToUpdate';
import { noteScreenLocked, noteScreenUnlocked, tryUnattendedRestart } from './tryUnattendedRestart';
import { pickFeedEntry, requiredVersionOf } from './updateFeed';
import { refreshUpdateHold, setPageRecording } from './updateHold';
import { choosePolicy } from './updaterHost';
import { getUpdateState, setUpdateState } from './updateState';
import { verifyInstaller } from './verifyInstaller';

vi.mock('electron', () => import('../testing/fakeElectron'));
vi.mock('./verifyInstaller', () => ({ verifyInstaller: vi.fn(async () => true) }));

/** When true, writing a file fails after the first part of the data, as on a full disk. */
const disk = vi.hoisted(() => ({ isFull: false }));
vi.mock('node:fs', async (load) => {
  const real = await load<typeof import('node:fs')>();
  const full = (path: string) =>
    new Writable({
      highWaterMark: 1_000_000,
      write(piece: Buffer, _encoding, done) {
        real.appendFileSync(path, piece.subarray(1));
        setTimeout(() => done(Object.assign(new Error('ENOSPC: no space left on device'), { code: 'ENOSPC' })), 20);
      },
    });
  const createWriteStream = (path: string, options: object) =>
    disk.isFull ? full(path) : real.createWriteStream(path, options);
  return { ...real, createWriteStream };
});

const installer = Buffer.alloc(300_000, 'new version');
let serve: (path: string, response: ServerResponse, range?: string) => void;
const server = createServer(({ url = '', headers }, response) => serve(url, response, headers.range));
let address = '';
let isInCall = false;
const quiet = { beforeUnattendedRestart: vi.fn(), unattendedRestartCancelled: vi.fn() };

const feed = (version: string, more: object = {}) => ({
  currentRelease: version,
  releases: [
    { otherPlatforms: { windows: `${address}/setup-${version}.exe`, linux: `${address}/app-${version}.deb` } },
  ],
  ...more,
});
const publish = (document: object) => {
  serve = (path, response) => response.end(path.endsWith('.json') ? JSON.stringify(document) : installer);
};
const stay = (event: Event) => event.preventDefault();
const settled = (phase: string) => vi.waitFor(() => expect(getUpdateState().phase).toBe(phase), { timeout: 15_000 });

beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());
app.on('will-quit', installOnQuit);

beforeEach(() => {
  vi.clearAllMocks();
  app.userData = temporaryFolder();
  isInCall = false;
  const main = new BrowserWindow();
  configureUpdater({
    ...quiet,
    getMainWindow: () => main as never,
    buildEnv: 'production',
    autoUpdateEnabled: true,
    currentVersion: '1.0.154',
    baseAddress: address,
    platform: 'win32',
    arch: 'x64',
    isRecordingActive: () => isInCall,
  });
  setUpdateState({ phase: 'idle', held: false, error: null, availableVersion: null, requiredVersion: null });
});
afterEach(() => {
  if (restart.isUnderWay) cancelRestart();
  vi.useRealTimers();
});

it.each([
  ['production', true, 'win32', 'auto'],
  ['Production', false, 'win32', 'managed'],
  ['qa', true, 'linux', 'download'],
  ['production', true, 'freebsd', 'off'],
  ['dev', true, 'darwin', 'off'],
] as const)(
  'a %s build with auto-update "%s" on %s has the update policy "%s"',
  (buildEnv, autoUpdateEnabled, platform, policy) => {
    expect(choosePolicy({ isProduction: true, buildEnv, autoUpdateEnabled }, platform)).toBe(policy);
  },
);

it('the app finds the new version for its system in the update feed', () => {
  const release = { otherPlatforms: { windows_64: 'https://a/64.exe', linux: 'https://a/9.9.9/app-2.4.10.deb' } };
  const document = { currentRelease: '1.2.0', releases: [release], minimumVersion: '1.1.0' };
  expect(pickFeedEntry(document, 'win32', 'ia32')).toEqual({ version: '1.2.0', address: 'https://a/64.exe' });
  expect(pickFeedEntry(document, 'linux', 'x64')?.version).toBe('2.4.10');
  expect(pickFeedEntry(document, 'darwin', 'x64')).toEqual({ version: '1.2.0', address: null });
  expect(pickFeedEntry({ releases: 'none' }, 'win32', 'x64')).toBeNull();
  expect(requiredVersionOf(document, { version: '1.1.0', address: null }, '1.0.154')).toBe('1.1.0');
  expect(requiredVersionOf(document, { version: '1.0.200', address: null }, '1.0.154')).toBeNull();
});

describe('how the app finds and installs updates', () => {
  it('a new version is downloaded and then installed by a restart', async () => {
    publish(feed('1.1.0'));
    await requestCheck();
    await settled('ready');
    expect(getUpdateState()).toMatchObject({ availableVersion: '1.1.0', error: null });
    expect(readFileSync(installerPath() ?? '').equals(installer)).toBe(true);
    const restarting = restartToUpdate();
    // Simulates a second click on the restart button, which must not start a second restart.
    expect(restartToUpdate()).toBe(restarting);
    expect(await restarting).toBe(true);
    expect(app.relaunch.mock.calls).toEqual([[{ execPath: installerPath(), args: [] }]]);
  });

  it('the installer does not start after the restart was cancelled', async () => {
    publish(feed('1.1.0'));
    await requestCheck();
    await settled('ready');
    app.on('before-quit', stay);
    expect(await restartToUpdate()).toBe(true);
    app.off('before-quit', stay);
    cancelRestart();
    restart.isPlain = true;
    app.quit();
    restart.isPlain = false;
    expect(app.relaunch).not.toHaveBeenCalled();
  });

  it.each([true, false])(
    'on macOS, a `before-quit` listener can prevent a restart for an update before the windows close (prevented: %s)',
    (isHeld) => {
      configureUpdater({ platform: 'darwin' });
      setUpdateState({ phase: 'ready', availableVersion: '1.1.0' });
      const hold = (event: Event) => isHeld && event.preventDefault();
      app.on('before-quit', hold);
      vi.mocked(autoUpdater.quitAndInstall).mockClear();
      restartToUpdate();
      app.off('before-quit', hold);
      expect(autoUpdater.quitAndInstall).toHaveBeenCalledTimes(isHeld ? 0 : 1);
    },
  );

  it.each([
    ['the installer is damaged or from another publisher', false, false, { phase: 'error', error: 'install' }],
    ['the installer could not be checked', null, false, { phase: 'ready', error: null }],
    ['a call has begun while the installer was checked', true, true, { phase: 'ready', held: true }],
  ])('an update is not installed when %s', async (_case, isTrusted, isCalling, state) => {
    publish(feed('1.1.1'));
    await requestCheck();
    await settled('ready');
    vi.mocked(verifyInstaller).mockImplementationOnce(async () => {
      // While the installer is checked, the app doesn't quit yet, but the page shows that a restart is being prepared.
      expect([restart.isUnderWay, getUpdateState().isRestarting]).toEqual([false, true]);
      isInCall = isCalling;
      return isTrusted;
    });
    expect(await restartToUpdate()).toBe(false);
    expect(app.quit).not.toHaveBeenCalled();
    expect(getUpdateState()).toMatchObject({ ...state, isRestarting: false });
  });

  it('an interrupted download of an update continues where it stopped', async () => {
    const ranges: (string | undefined)[] = [];
    serve = (path, response, range) => {
      if (path.endsWith('.json')) return response.end(JSON.stringify(feed('1.1.2')));
      ranges.push(range);
      const start = Number(/\d+/.exec(range ?? '')?.[0] ?? 0);
      response.writeHead(range ? 206 : 200, { 'content-length': installer.length - start });
      if (range) return response.end(installer.subarray(start));
      response.write(installer.subarray(0, 100_000));
      // Waits until the app has received the first part, because closing the connection would discard unread data.
      void vi.waitFor(() => expect(getUpdateState().progress).toBe(33)).then(() => response.destroy());
    };
    await requestCheck();
    await settled('ready');
    expect(readFileSync(installerPath() ?? '').equals(installer)).toBe(true);
    expect([ranges.length, ranges[1]]).toEqual([2, expect.stringMatching(/^bytes=\d+-$/)]);
  });

  it('an update is downloaded even if the connection breaks at once', async () => {
    let isBroken = true;
    serve = (path, response) => {
      if (path.endsWith('.json')) return response.end(JSON.stringify(feed('1.1.6')));
      if (isBroken) response.destroy();
      else response.end(installer);
      isBroken = false;
    };
    await requestCheck();
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    await vi.waitFor(() => {
      vi.advanceTimersByTime(1000);
      expect(getUpdateState().phase).toBe('ready');
    });
  });

  it('an update fails with an error when the disk is full', async () => {
    publish(feed('1.1.9'));
    disk.isFull = true;
    await requestCheck();
    await vi.waitFor(() => expect(getUpdateState().phase).not.toBe('downloading'));
    disk.isFull = false;
    expect(getUpdateState()).toMatchObject({ phase: 'error', error: 'disk' });
    expect(readdirSync(join(app.userData, 'updates'))).toEqual([]);
  });

  it('an incomplete installer of an earlier run is deleted', async () => {
    const folder = join(app.userData, 'updates');
    mkdirSync(folder);
    writeFileSync(join(folder, 'setup-1.1.8.exe.part'), 'half');
    await removeEarlierInstallers();
    expect(readdirSync(folder)).toEqual([]);
  });

  it('a failed download of the installer or the feed is reported as an error', async () => {
    serve = (path, response) => {
      response.statusCode = path.endsWith('.json') ? 200 : 404;
      response.end(JSON.stringify(feed('1.1.3')));
    };
    await requestCheck();
    await settled('error');
    expect(getUpdateState().error).toBe('download');
    serve = (_path, response) => response.writeHead(503).end();
    await requestCheck();
    expect(getUpdateState().error).toBe('server');
  });

  it('an invalid address of the installer is reported as an error', async () => {
    publish({ currentRelease: '1.1.5', releases: [{ otherPlatforms: { windows: 'setup-1.1.5.exe' } }] });
    await requestCheck();
    await settled('error');
    expect(getUpdateState().error).toBe('download');
  });

  it.each([
    [
      'a call',
      (on: boolean) => {
        isInCall = on;
      },
    ],
    ['a voice note', setPageRecording],
  ])('an update waits until a minute after %s has ended', async (_what, record) => {
    publish(feed('1.1.4'));
    record(true);
    await requestCheck();
    expect(getUpdateState()).toMatchObject({ phase: 'paused', held: true });
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    record(false);
    refreshUpdateHold();
    vi.advanceTimersByTime(59_000);
    expect(getUpdateState().held).toBe(true);
    vi.advanceTimersByTime(1000);
    expect(getUpdateState()).toMatchObject({ phase: 'idle', held: false });
  });

  it('an update waits while the end of a meeting is still being transcribed', () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    isInCall = true;
    refreshUpdateHold();
    isInCall = false;
    refreshUpdateHold();
    isInCall = true;
    vi.advanceTimersByTime(60_000);
    expect(getUpdateState().held).toBe(true);
    // Simulates that the user checks for updates while the transcription is still running.
    refreshUpdateHold();
    isInCall = false;
    vi.advanceTimersByTime(60_000);
    expect(getUpdateState().held).toBe(false);
  });

  it('on Linux, the app offers an update for download, but does not install it', async () => {
    configureUpdater({ platform: 'linux' });
    publish(feed('1.2.0', { minimumVersion: '1.1.0' }));
    await requestCheck();
    expect(getUpdateState()).toMatchObject({ phase: 'available', availableVersion: '1.2.0', requiredVersion: '1.1.0' });
  });

  it('a required update restarts the app when the screen has been locked for a minute and no editor has unsaved work', async () => {
    setUpdateState({ phase: 'ready', requiredVersion: '1.1.0', availableVersion: '1.1.0' });
    vi.useFakeTimers();
    vi.setSystemTime(Date.now());
    tryUnattendedRestart();
    expect(quiet.beforeUnattendedRestart).not.toHaveBeenCalled();
    const hasUnsavedWork = vi.spyOn(getEditorWindowManager(), 'hasUnsavedWork').mockReturnValue(true);
    noteScreenLocked();
    vi.advanceTimersByTime(61_000);
    expect(quiet.beforeUnattendedRestart).not.toHaveBeenCalled();
    hasUnsavedWork.mockReturnValue(false);
    vi.mocked(verifyInstaller).mockImplementationOnce(async () => {
      noteScreenUnlocked();
      return true;
    });
    tryUnattendedRestart();
    await vi.waitFor(() => expect(verifyInstaller).toHaveResolved());
    noteScreenLocked();
    vi.advanceTimersByTime(60_000);
    expect(quiet.beforeUnattendedRestart).not.toHaveBeenCalled();
    app.on('before-quit', stay);
    tryUnattendedRestart();
    await vi.waitFor(() => expect(quiet.beforeUnattendedRestart).toHaveBeenCalledTimes(1));
    app.off('before-quit', stay);
    vi.advanceTimersByTime(15_000);
    expect([restart.isUnderWay, getUpdateState().phase]).toEqual([false, 'ready']);
    expect(quiet.unattendedRestartCancelled).toHaveBeenCalledTimes(1);
  });

  it('while the app still downloads a file for the user, no update is installed', async () => {
    serve = (_path, response) => response.writeHead(200, { 'content-length': 9 }).write('half');
    const filePath = join(temporaryFolder(), 'large.zip');
    hostState.mainWindow = new BrowserWindow() as never;
    Object.assign(dialog, { showSaveDialog: async () => ({ canceled: false, filePath }) });
    const downloading = startDownload({ uuid: 'a', url: `${address}/large.zip` });
    await vi.waitFor(() => expect(isDownloading()).toBe(true));
    setUpdateState({ phase: 'ready', requiredVersion: '1.1.0', availableVersion: '1.1.0' });
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
    noteScreenLocked();
    vi.setSystemTime(Date.now() + 600_000);
    tryUnattendedRestart();
    expect(restart.isUnderWay).toBe(false);
    cancelDownload('a');
    await downloading;
    tryUnattendedRestart();
    await vi.waitFor(() => expect(restart.isUnderWay).toBe(true));
  });
});
