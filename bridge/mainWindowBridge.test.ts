/*
 * Tests the main window's bridge as the page sees it, with Electron replaced by the fake. The
 * setup order matters: the host facts are added to the process arguments, then the bridge is
 * imported, and then its API is taken from the fake page. Tests call this API and check the
 * messages recorded by `ipcRenderer`, or simulate host events with `receive`. All tests share one
 * bridge and one emitter, so listeners and changed mock implementations remain for later tests.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { BridgeApi } from '../common/bridgeApi';
import { HOST_FACTS_ARGUMENT } from '../common/bridgeServices';
import { ipcRenderer, page } from './fakeElectron';

// The bridge gets the same module instance that this test imports, so both see the same
// `ipcRenderer` and `page`.
vi.mock('electron', () => import('./fakeElectron'));

/**
 * `isWindows` is false, so the registry query below returns null without a request.
 */
const facts = { env: { platform: 'linux', isWindows: false }, appPaths: { home: '/home/ada', userData: '/data' } };
// `hostFacts` is read while the bridge loads, so the argument must be added first. This is also
// why the bridge is imported dynamically: a static import would run before this line.
process.argv.push(HOST_FACTS_ARGUMENT + encodeURIComponent(JSON.stringify(facts)));
await import('./mainWindowBridge');
/**
 * The fake `exposeInMainWorld` has stored the API here during the import.
 */
const api = page.KV_API as BridgeApi;

/**
 * A log message consists of the channel, the level and the text, so index 2 is the text.
 */
const loggedLines = () =>
  ipcRenderer.send.mock.calls.filter(([channel]) => channel === 'bridge:log').map((call) => call[2]);
/**
 * Leaves out log lines, because refused calls also use `send` to write to the log.
 */
const sentMessages = () => ipcRenderer.send.mock.calls.filter(([channel]) => channel !== 'bridge:log');

beforeEach(() => {
  // `mockClear` only forgets the recorded calls. It keeps implementations that a test has set.
  for (const method of ['send', 'sendSync', 'invoke'] as const) ipcRenderer[method].mockClear();
});

describe('the general `ipc` of the bridge', () => {
  // The names include a different letter case, a missing last letter, an empty name and no name.
  // The last string is a channel that the page can use only through `screencapture`.
  test.each(['bridge:request', 'Updates:check', 'updates:chec', '', 'editor:save-video-thumbnail', undefined])(
    'a page can’t use the channel %j',
    async (name) => {
      const channel = name as string;
      await expect(api.ipc.invoke(channel)).rejects.toThrow(`ipc.invoke: channel not allowed: ${channel}`);
      api.ipc.send(channel, 1);
      // Calling the result at once also checks that a refused subscription returns a function.
      api.ipc.on(channel, () => {})();
      expect(ipcRenderer.invoke).not.toHaveBeenCalled();
      expect(sentMessages()).toEqual([]);
      // Without this check, a handler could be registered on the emitter unnoticed, because `on`
      // sends no message.
      expect(ipcRenderer.listenerCount(channel)).toBe(0);
      expect(loggedLines()).toContain(`[preload ipc.send] refused channel: ${channel}`);
    },
  );

  test('when the page sends a request, the bridge returns the host’s result or rejects with the host’s error message', async () => {
    ipcRenderer.invoke.mockResolvedValueOnce('answer');
    await expect(api.ipc.invoke('drive:pick', 1, 2)).resolves.toBe('answer');
    expect(ipcRenderer.invoke).toHaveBeenCalledWith('drive:pick', 1, 2);

    // `invokeHost` removes both Electron's prefix and the `TypeError: ` after it.
    const wrapped = "Error invoking remote method 'drive:pick': TypeError: Invalid file operation.";
    ipcRenderer.invoke.mockRejectedValueOnce(new Error(wrapped));
    // The pattern is anchored at both ends. A plain string would also match if the prefix were
    // still there.
    await expect(api.ipc.invoke('drive:pick')).rejects.toThrow(/^Invalid file operation\.$/);
  });

  test('when one event handler throws or is removed, the other handlers still receive events', () => {
    const failing = vi.fn(() => {
      throw new Error('broken view');
    });
    const other = vi.fn();
    const end = api.ipc.on('focus-room', failing);
    api.ipc.on('focus-room', other);
    // The same handler is registered twice on purpose, and each registration counts. Two events
    // therefore give 2 × 2 = 4 calls, and a third event gives 6.
    api.ipc.on('focus-room', other);
    ipcRenderer.receive('focus-room', 'room', 7);
    ipcRenderer.receive('focus-room', 'room', 8);
    expect(failing).toHaveBeenCalledTimes(2);
    expect(other).toHaveBeenCalledTimes(4);
    expect(other).toHaveBeenLastCalledWith('room', 8);
    // The error of a handler goes to the log under the name of its subscription, and the emitter
    // continues with the next handler.
    expect(loggedLines()[0]).toMatch(/^\[preload ipc\.on \(focus-room\)\] Error: broken view/);
    end();
    // Ending a subscription a second time must change nothing for the other handlers.
    end();
    ipcRenderer.receive('focus-room');
    expect(failing).toHaveBeenCalledTimes(2);
    expect(other).toHaveBeenCalledTimes(6);
  });
});

test('the bridge replaces invalid values for the meeting assistant by defaults', () => {
  const { zozuri } = api;
  // The text `'true'` and the number 1 below are truthy, but the expected messages contain false.
  // A conversion with `Boolean` would fail this test.
  zozuri.answerCaptureQuestion('true' as never);
  zozuri.replyCaptureAddLine(null as never);
  zozuri.replyCaptureAddLine({ id: 'a', ok: 1 as never });
  zozuri.openCaptureSettings(undefined as never);
  zozuri.promptForMeeting();
  // A page can use the function directly as a click handler, which passes the click event as the
  // first argument. The expected message contains undefined in its place.
  (zozuri.startCapture as (value: unknown) => void)({ type: 'click' });
  expect(sentMessages()).toEqual([
    ['zozuri:capture-answer', { stop: false }],
    ['zozuri:capture-line-added', { id: '', ok: false }],
    ['zozuri:capture-line-added', { id: 'a', ok: false }],
    ['zozuri:open-capture-settings', ''],
    ['zozuri:prompt-meeting', {}],
    ['zozuri:capture-start', undefined],
  ]);
});

test('a handler for a capture event receives at most the first value of the event', () => {
  const onStart = vi.fn();
  const onCommand = vi.fn();
  api.zozuri.onCaptureStart(onStart);
  api.screencapture.onScrollCaptureCommand(onCommand);
  ipcRenderer.receive('zozuri:captureStart', 'extra');
  ipcRenderer.receive('capture:scroll-command', 'stop', 'extra');
  // The start event carries a value, but its handler must get no arguments at all. The command
  // handler gets `'stop'` and not the second value.
  expect(onStart.mock.calls).toEqual([[]]);
  expect(onCommand.mock.calls).toEqual([['stop']]);
});

test('the page can save a video thumbnail through `screencapture`', async () => {
  const request = { videoPath: '/a.mp4', dataUrl: 'data:image/png;base64,' };
  await api.screencapture.saveVideoThumbnail(request);
  // The general `ipc` refuses this same channel in the first test, so this function is the page's
  // way to it.
  expect(ipcRenderer.invoke).toHaveBeenCalledWith('editor:save-video-thumbnail', request);
});

test('the bridge logs an error instead of passing invalid values to the host', async () => {
  await api.clipboard.writeText(5 as never);
  await api.clipboard.write({ text: 'a' } as never);
  expect(api.app.getPath('exe')).toBe('');
  expect(api.webUtils.getPathForFile('a' as never)).toBe('');
  // The refused address gives an empty image. `isEmpty` then asks for the size, the fake's
  // `sendSync` returns null, and the fallback width 0 makes the result true.
  expect(api.nativeImage.createFromDataURL('http://a')?.isEmpty()).toBe(true);
  await expect(api.machineId.queryWindowsRegistry()).resolves.toBeNull();
  // The size request above uses `sendSync`, so it doesn't count here.
  expect(ipcRenderer.invoke).not.toHaveBeenCalled();
  // The exact list also shows that the registry query and the size request log nothing.
  expect(loggedLines()).toEqual([
    '[preload clipboard.writeText] refused non-string text',
    '[preload clipboard.write] refused non-string text or html',
    '[preload app.getPath] refused name: exe',
    '[preload webUtils.getPathForFile] refused non-File',
    '[preload nativeImage.createFromDataURL] refused non-data-URL',
  ]);
});

test('the bridge reads and resizes an image with a single request to the host', () => {
  ipcRenderer.sendSync.mockReturnValueOnce({ value: 'data:image/png;base64,AA' });
  // `createFromPath` and `resize` only extend the recipe. The one request is sent by `toDataURL`,
  // with the path and the size together.
  expect(api.nativeImage.createFromPath('/a.png')?.resize({ width: 80 }).toDataURL()).toBe('data:image/png;base64,AA');
  expect(ipcRenderer.sendSync.mock.calls).toEqual([
    ['bridge:call', 'nativeImage.toDataURL', { path: '/a.png', sizes: [{ width: 80 }] }],
  ]);
});

test('the bridge converts the values of a log line to text', () => {
  const circular: Record<string, unknown> = {};
  // `JSON.stringify` throws for an object that contains itself, so the line shows `[object
  // Object]`.
  circular.self = circular;
  api.log.warn('[chat]', { id: 4 }, circular, Symbol('done'));
  expect(ipcRenderer.send).toHaveBeenCalledWith('bridge:log', 'warn', '[chat] {"id":4} [object Object] Symbol(done)');
});

test('if a message to the host cannot be sent, the functions of the bridge return their default result, or reject if they have none', async () => {
  // The mock throws at once instead of returning a rejected promise. `safeCall` catches only
  // thrown errors, so a rejection would reach the page and not lead to the defaults.
  const fail = () => {
    throw new Error('An object could not be cloned.');
  };
  // These implementations stay in place after the test, so a test added below would also fail to
  // send.
  ipcRenderer.invoke.mockImplementation(fail);
  ipcRenderer.sendSync.mockImplementation(fail);
  // `machineId.get()` returns the default only because no earlier test has received an ID, which
  // would have been kept.
  const results = {
    join: api.paths.join('a', 'b'),
    parse: api.paths.parse('/a').base,
    plist: api.plist.parse('<plist/>'),
    machineId: api.machineId.get(),
    openPath: await api.shell.openPath('/a'),
    exists: await api.fs.exists('/a'),
    screens: await api.screencapture.listScreens(),
    overlay: await api.screencapture.showRecordingOverlay({ mode: 'fullscreen' }),
    model: await api.zozuri.ensureModel(),
    audio: await api.audioCapture.stop(),
  };
  expect(results).toEqual({
    join: '',
    parse: '',
    plist: null,
    machineId: '',
    openPath: '',
    exists: false,
    screens: [],
    overlay: { started: false },
    model: { ok: false, error: 'bridge-unavailable' },
    audio: { ok: false, durationSec: 0 },
  });
  // Reading a file has no sensible default result, so it rejects. `exists` above returns false
  // instead.
  await expect(api.fs.readFile('/a')).rejects.toThrow('fs.readFile: failed');
  await expect(api.ipc.invoke('updates:get-state')).rejects.toThrow('ipc.invoke: failed: updates:get-state');
  // `send` still works in this test, so the log lines can be recorded.
  expect(loggedLines().every((line) => line.includes('An object could not be cloned.'))).toBe(true);
});
