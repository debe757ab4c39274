/*
 * Tests the macOS helpers for focus, region screenshots and the dock icon without running system
 * tools. A fake `execFile` passes each command to `run`, whose return value becomes the tool's
 * output or its error. Each test starts with a reset fake Electron and with the platform set to
 * macOS, and the real platform is put back afterwards.
 */
import { EventEmitter } from 'node:events';
import { existsSync } from 'node:fs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { repairDock } from '../sideWindows/repairDock';
import { app, BrowserWindow, resetFakeElectron } from '../testing/fakeElectron';
import { frontmostApp, frontmostIsSelf } from './focus/frontmostApp';
import { captureRegionWithSystemTool } from './stills/captureRegionWithSystemTool';
import { engageFocusGuard, releaseFocusGuard } from './stills/focusGuard';

vi.mock('electron', async () => ({
  ...(await import('../testing/fakeElectron')),
  systemPreferences: { getMediaAccessStatus: () => 'granted' },
}));
/**
 * `vi.mock` factories are moved above the imports, so the mock they use has to be hoisted too.
 */
const run = vi.hoisted(() => vi.fn<(file: string, words: string[]) => string | Error>());
vi.mock('node:child_process', () => ({
  execFile: (file: string, words: string[], _options: object, done: (error: Error | null, output: string) => void) => {
    const result = run(file, words);
    if (result instanceof Error) done(result, '');
    else done(null, result);
    return new EventEmitter();
  },
}));

const { platform } = process;
/**
 * `process.platform` is read-only, so a plain assignment wouldn't work. Redefining it leaves it
 * configurable, which lets `afterEach` change it back.
 */
const runOn = (name: NodeJS.Platform) => Object.defineProperty(process, 'platform', { value: name });
beforeEach(() => {
  resetFakeElectron();
  runOn('darwin');
});
afterEach(() => runOn(platform));

/**
 * Answers both steps of the lookup: `front` gives an identifier with a line break to trim, and any
 * other command gives the process number.
 */
const frontIs = (pid: number) =>
  run.mockImplementation((_file, [word]) => (word === 'front' ? 'ASN:1\n' : `"pid" = ${pid}`));

test('the app asks the system which program is in front, but only on macOS', async () => {
  frontIs(process.pid);
  expect([await frontmostApp(), await frontmostIsSelf(() => false)]).toEqual([{ pid: process.pid }, true]);
  // A failed lookup gives null, so the fallback decides, and here it returns true.
  run.mockReturnValue(new Error('timed out'));
  expect(await frontmostIsSelf(() => true)).toBe(true);
  runOn('linux');
  run.mockClear();
  expect(await frontmostApp()).toBeNull();
  expect(run).not.toHaveBeenCalled();
});

test('when an area selection closes, the app’s other windows can’t take the keyboard focus from another program', async () => {
  const [overlay, chat] = [new BrowserWindow(), new BrowserWindow()];
  for (const win of [overlay, chat]) win.show();
  const except = new Set([overlay]) as never;
  // While this app is in front, the guard has nothing to do and returns 0. With another program in
  // front it changes one window, `chat`, and a repeated call finds nothing left to change.
  frontIs(process.pid);
  expect(await engageFocusGuard(except)).toBe(0);
  frontIs(process.pid + 1);
  expect(await engageFocusGuard(except)).toBe(1);
  expect(await engageFocusGuard(except)).toBe(0);
  releaseFocusGuard();
  expect(chat.setFocusable.mock.calls).toEqual([[false], [true]]);
  expect(overlay.setFocusable).not.toHaveBeenCalled();
});

test('the system’s screenshot tool gets a region in whole points, and the file that it writes is deleted afterwards', async () => {
  let file = '';
  run.mockImplementation((_file, words) => {
    // The path is the third argument, after `-x` and the region.
    file = words[2] ?? '';
    return new Error('killed after its time');
  });
  const region = { x: 10.4, y: 20.6, width: 100.2, height: 50 };
  expect(await captureRegionWithSystemTool(region, { enabled: true })).toBeNull();
  // The expected region covers every point that the requested one touches. The left edge 10.4
  // becomes 10 and the right edge 110.6 becomes 111, so the width is 101. Vertically, 20.6 becomes
  // 20 and 70.6 becomes 71, which gives 51.
  expect(run).toHaveBeenLastCalledWith('/usr/sbin/screencapture', ['-x', '-R10,20,101,51', file]);
  expect(existsSync(file.replace('/region.png', ''))).toBe(false);
  // The tool must not start in three cases: when it is disabled, when a coordinate isn't a number,
  // and when the environment variable is set.
  run.mockClear();
  await captureRegionWithSystemTool(region, { enabled: false });
  await captureRegionWithSystemTool({ ...region, x: Number.NaN }, { enabled: true });
  vi.stubEnv('KV_REGION_CAPTURE_DESKTOPCAPTURER', '1');
  await captureRegionWithSystemTool(region, { enabled: true });
  vi.unstubAllEnvs();
  expect(run).not.toHaveBeenCalled();
});

test('if more requests to restore the dock icon arrive during an attempt, only one more attempt follows', async () => {
  // Holds the `resolve` function of each `show` call, so the test decides when an attempt ends.
  const shown: (() => void)[] = [];
  const dock = {
    isVisible: () => false,
    show: () => new Promise<void>((resolve) => shown.push(resolve)),
    setIcon() {},
  };
  Object.assign(app, { dock, setActivationPolicy: vi.fn() });
  // The first call starts an attempt, and the other three arrive while it is still pending.
  for (let count = 0; count < 4; count++) repairDock();
  expect(shown).toHaveLength(1);
  shown[0]?.();
  await vi.waitFor(() => expect(shown).toHaveLength(2));
  dock.isVisible = () => true;
  shown[1]?.();
  // A third attempt would start asynchronously, so the test allows it some time before checking
  // that none came.
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect(shown).toHaveLength(2);
});
