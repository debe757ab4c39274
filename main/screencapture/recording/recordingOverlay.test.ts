/*
 * Tests a recording from the request for the overlay to its end, on a fake Electron. `owner`
 * stands for the page that asks for the recording, so the overlay is the second window in the
 * list. A button press is an IPC event whose sender is the overlay, and the commands that reach
 * the recording page are read from the owner's `sent` list.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setSignedInUser } from '../../signedInUserKey';
import { hostState } from '../../startup/hostState';
import { BrowserWindow, ipcMain, resetFakeElectron, screen } from '../../testing/fakeElectron';
import { clearCaptureHandoff, isCaptureHandoffActive } from '../focus/captureFocus';
import { createUploadToast, isUploadToastWindow } from '../uploads/createUploadToast';
import { recordingBarWindow } from './RecordingBarWindow';
import {
  claimRecordingTransport,
  dispatchRecordingCommand,
  isScreenRecordingActive,
  releaseRecordingTransport,
  removeRecordingControls,
} from './recordingTransport';
import { showRecordingOverlay } from './showRecordingOverlay';

vi.mock('electron', () => import('../../testing/fakeElectron'));

const { platform } = process;
/**
 * `process.platform` is read-only, so it has to be redefined. The real value is put back after
 * each test.
 */
const runOn = (name: NodeJS.Platform) => Object.defineProperty(process, 'platform', { value: name });
let owner: BrowserWindow;

beforeEach(() => {
  runOn('win32');
  resetFakeElectron();
  setSignedInUser('acme.example|7');
  clearCaptureHandoff();
  owner = new BrowserWindow();
});
afterEach(() => runOn(platform));

async function open() {
  // Not awaited, because it settles only once the test starts or leaves the overlay. It's returned
  // inside an object, since an async function that returned the promise itself would wait for it.
  const started = showRecordingOverlay('fullscreen', owner.webContents.id, false);
  await vi.waitFor(() => expect(BrowserWindow.all).toHaveLength(2));
  const overlay = BrowserWindow.all[1] as BrowserWindow;
  // `from` lets a test send the action from a page other than the overlay.
  const press = (action: string, from = overlay) =>
    ipcMain.emit('capture:recording-overlay-action', { sender: from.webContents }, action);
  return { started, overlay, press };
}

test('the overlay shrinks to a bar of controls when the recording starts, and closes when it stops', async () => {
  const { started, overlay, press } = await open();
  expect(overlay.bounds).toEqual({ x: 0, y: 0, width: 1600, height: 900 });
  // An action counts only if the overlay itself sent it.
  press('start', owner);
  expect(isScreenRecordingActive()).toBe(false);
  press('start');
  // A second start must have no effect.
  press('start');
  expect(await started).toBe(true);
  // The bar sits inside the right edge of the full screen: 1600 - 64 - 16 = 1520.
  expect(overlay.bounds).toEqual({ x: 1520, y: 16, width: 64, height: 274 });
  press('restart');
  // Stands for a shortcut. The command goes to the recording page, and the overlay gets the new
  // state so that its button and clock follow.
  dispatchRecordingCommand('pause');
  expect(overlay.webContents.sent.at(-1)).toEqual(['capture:recording-overlay-state', { isRunning: false }]);
  press('stop');
  // Each entry is a channel and its argument. "start" is missing here, because it settles the
  // promise instead of being sent as a command.
  expect(owner.webContents.sent.map(([, command]) => command)).toEqual(['restart', 'pause', 'stop']);
  expect([overlay.destroyed, isScreenRecordingActive(), isCaptureHandoffActive()]).toEqual([true, false, true]);
});

test('the controls of a recording move an upload toast aside', async () => {
  const { overlay, press } = await open();
  createUploadToast({ translate: String, getMainWindow: () => null, fallback() {} }).notice({
    phase: 'begin',
    id: 'a',
    kind: 'video',
  });
  const toast = BrowserWindow.all.find((win) => isUploadToastWindow(win as never));
  const rightEdge = () => (toast ? toast.bounds.x + toast.bounds.width : 0);
  const atFirst = rightEdge();
  press('start');
  // `overlay.bounds` is read after the press, when the bar is at 1520. The toast reached beyond
  // that before and now ends at 1512.
  expect([atFirst > overlay.bounds.x, rightEdge()]).toEqual([true, overlay.bounds.x - 8]);
});

test.each<[string, (overlay: Awaited<ReturnType<typeof open>>) => unknown]>([
  ['a click on Cancel', ({ press }) => press('cancel')],
  ['closing the window', ({ overlay }) => overlay.close()],
  ['a crash of the requesting page', () => owner.webContents.emit('render-process-gone')],
  ['a sign-out', () => setSignedInUser(null)],
])('the recording does not start after %s', async (_case, act) => {
  // Here `overlay` is the whole result of `open()`, not just the window.
  const overlay = await open();
  act(overlay);
  expect(await overlay.started).toBe(false);
  expect(isScreenRecordingActive()).toBe(false);
  expect(BrowserWindow.all).toEqual([owner]);
});

test.each<[string, () => unknown]>([
  ['has crashed', () => owner.webContents.emit('render-process-gone')],
  ['has ended the recording by itself', () => removeRecordingControls(owner.webContents.id)],
])('the controls close when the recording page %s', async (_case, end) => {
  const { started, overlay, press } = await open();
  // The recording has to be running first, since ending it before that is covered by the test
  // above.
  press('start');
  await started;
  end();
  expect([overlay.destroyed, isScreenRecordingActive()]).toEqual([true, false]);
});

test('a recording stops when its display is unplugged', async () => {
  const started = showRecordingOverlay('fullscreen', owner.webContents.id, true, '1');
  await vi.waitFor(() => expect(BrowserWindow.all).toHaveLength(2));
  const { webContents } = BrowserWindow.all[1] as BrowserWindow;
  // With `autoStart`, the page sends this by itself. The test has to do it in the page's place.
  ipcMain.emit('capture:recording-overlay-action', { sender: webContents }, 'start');
  await started;
  // Display 2 isn't the one being recorded, so removing it must not stop anything.
  screen.emit('display-removed', {}, { id: 2 });
  expect(owner.webContents.sent).toEqual([]);
  screen.emit('display-removed', {}, { id: 1 });
  expect(owner.webContents.sent).toEqual([['capture:recording-overlay-command', 'stop']]);
  // The listener must go with the recording, or a later unplugging would act on one that has
  // ended.
  expect([isScreenRecordingActive(), screen.listenerCount('display-removed')]).toEqual([false, 0]);
});

test('closing the controls of a recording stops the recording, unless the app is quitting', async () => {
  const { started, overlay, press } = await open();
  press('start');
  await started;
  overlay.close();
  expect(owner.webContents.sent).toEqual([['capture:recording-overlay-command', 'stop']]);
  expect(isScreenRecordingActive()).toBe(false);

  // Claimed before the bar is shown, in the same order as in the IPC handler.
  claimRecordingTransport({ surface: 'bar', ownerId: owner.webContents.id });
  recordingBarWindow.show({ mode: 'fullscreen' });
  BrowserWindow.all.at(-1)?.close();
  expect(owner.webContents.sent.at(-1)).toEqual(['recording-bar:stop-command']);
  // Emptied so that only messages sent while quitting are counted.
  owner.webContents.sent.length = 0;
  hostState.isQuitting = true;
  recordingBarWindow.show({ mode: 'fullscreen' });
  BrowserWindow.all.at(-1)?.close();
  // Reset before the check, so that a failure doesn't leave the shared state set to quitting.
  hostState.isQuitting = false;
  expect(owner.webContents.sent).toEqual([]);
  releaseRecordingTransport('bar');
});
