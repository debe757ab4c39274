/*
 * Installs all capture handlers once on a fake Electron, then calls them as a page would. The
 * tests check that channels have handlers, and that senders, payloads and file paths are refused
 * where they should be. The window and the handlers are shared by all tests, while the folder is
 * set again before each one.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { areaOverlayChannels, CAPTURE_CHANNELS } from '../../common/captureChannels';
import { grantFileAccess } from '../grantedFiles';
import { app, BrowserWindow, ipcMain } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import { temporaryFolder } from '../testing/temporaryFolder';
import { installScreencaptureHandlers } from './installScreencaptureHandlers';

// The fake is extended with an image module that can decode, because reopening a capture reads the
// size of a real PNG.
vi.mock('electron', async () => ({
  ...(await import('../testing/fakeElectron')),
  nativeImage: (await import('../../desktop/app/nativeImage')).nativeImage,
}));

const win = new BrowserWindow();
/**
 * `getPath` looks this variable up at each call. The handlers are installed before the first test
 * has set its folder, so a fixed value would be out of date.
 */
let folder = '';

beforeAll(() => {
  app.getPath = () => folder;
  installScreencaptureHandlers(() => win as never);
  // The second call must do nothing, because Electron allows only one handler for each channel.
  installScreencaptureHandlers(() => win as never);
});
beforeEach(() => {
  folder = temporaryFolder();
});

/** Channels on which the host only sends messages. They need no handler. */
const pushed = new Set<string>([
  CAPTURE_CHANNELS.recordingOverlayCommand,
  CAPTURE_CHANNELS.recordingOverlayState,
  CAPTURE_CHANNELS.scrollCaptureCommand,
  CAPTURE_CHANNELS.scrollControlStatus,
  CAPTURE_CHANNELS.editorCommand,
  CAPTURE_CHANNELS.editorSyncClipboard,
  CAPTURE_CHANNELS.recordingBarState,
  CAPTURE_CHANNELS.recordingBarPauseCommand,
  CAPTURE_CHANNELS.recordingBarResumeCommand,
  CAPTURE_CHANNELS.recordingBarStopCommand,
  CAPTURE_CHANNELS.recordingBarCancelConfirmedCommand,
  CAPTURE_CHANNELS.captureDialogPayloadUpdated,
  CAPTURE_CHANNELS.captureDialogResolved,
  CAPTURE_CHANNELS.recorderUploadProgress,
  CAPTURE_CHANNELS.recorderUploadRequested,
  CAPTURE_CHANNELS.recorderSendToChatRequested,
  CAPTURE_CHANNELS.recorderToastUpdate,
  CAPTURE_CHANNELS.captureSavedNotice,
  CAPTURE_CHANNELS.libraryChanged,
]);
/** Most of these channels have a handler only while their window is open. */
const ofOpenWindows = new Set<string>([
  ...Object.values(areaOverlayChannels),
  CAPTURE_CHANNELS.recordingOverlayAction,
  CAPTURE_CHANNELS.scrollControlAction,
  CAPTURE_CHANNELS.editorClipboardSynced,
  CAPTURE_CHANNELS.recorderToastClick,
]);

// A new channel needs a handler or an entry in one of the two sets above. A handler may be for
// requests or for one-way messages. Comparing with an empty list makes a failure show the names of
// the channels concerned.
test('every channel that a page can call has a handler', () => {
  const asked = Object.values(CAPTURE_CHANNELS).filter((name) => !pushed.has(name) && !ofOpenWindows.has(name));
  expect(asked.filter((name) => !ipcMain.requests.has(name) && ipcMain.listenerCount(name) === 0)).toEqual([]);
});

test('a request is rejected if its payload is invalid or if it comes from a page of another website', async () => {
  const refusal = 'Invalid window capture request payload';
  await expect(fromPage(win, 'capture:window', { sourceId: '' })).rejects.toThrow(refusal);
  // The sender is the same window as before and only the address of the frame differs, so the
  // refusal must come from the address. It comes before the payload is checked.
  const stranger = { sender: win.webContents, senderFrame: { url: 'https://example.org/', parent: null } };
  const list = ipcMain.requests.get('capture:list-windows');
  await expect(list?.(stranger)).rejects.toThrow('refused');
});

test('a window that was minimised for a recording is restored if its page crashes', async () => {
  await fromPage(win, 'app:send-to-background');
  expect(win.minimized).toBe(true);
  // A crashed page can no longer ask for its window back, so the host has to restore it.
  win.webContents.emit('render-process-gone');
  expect(win.minimized).toBe(false);
  // If the user minimises the window after the crash, it must stay minimised.
  win.minimize();
  win.webContents.emit('did-navigate');
  expect(win.minimized).toBe(true);
});

/**
 * A valid image of 1 by 1 pixels, the size that the second case below expects.
 */
const png = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
const crop = { type: 'crop', id: 'c', rect: { x: 0, y: 0, width: 1, height: 1 } };
const annotations = {
  format: 'vuzirodez-desktop/annotations',
  version: 1,
  createdAt: '2026-03-01T08:00:00.000Z',
  image: { width: 640, height: 480, scaleFactor: 2 },
  original: { dataUrl: 'data:image/png;base64,clean' },
  ops: [crop],
};

// Both cases save the same image file and differ only in the annotations file beside it. With
// valid annotations, the original image stored in them is returned instead of the saved file. With
// JSON that breaks off, the saved image itself is opened.
test.each([
  [
    'with its original image and its annotations',
    JSON.stringify(annotations),
    { dataUrl: 'data:image/png;base64,clean', annotations: [crop] },
  ],
  ['without annotations if its annotations file is damaged', '{"format":', { width: 1, height: 1 }],
])('a saved capture reopens %s', async (_case, marks, expected) => {
  // The image must be in this subfolder to count as a capture, because the test grants no access
  // to it.
  const path = join(folder, 'Dadizi', 'Image.png');
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, Buffer.from(png, 'base64'));
  writeFileSync(`${path}.annotations.json`, marks);
  expect(await fromPage(win, 'editor:read-image-file', { path })).toMatchObject(expected);
});

test('a page can read only captures, and files that the user has chosen', async () => {
  const path = join(folder, '.profile');
  await expect(fromPage(win, 'editor:read-image-file', { path })).rejects.toThrow('not a capture');
  grantFileAccess(path);
  // The file was never created. The different message shows that the access check now passes and
  // that only reading fails.
  await expect(fromPage(win, 'editor:read-image-file', { path })).rejects.toThrow('Could not read image file');
});

test('the request to write a video accepts only paths in the captures folder', async () => {
  // The content is just zero bytes, since these cases concern only the path and the length.
  const write = (path: string, size = 4) =>
    fromPage(win, 'editor:write-video-file', { path, buffer: new Uint8Array(size) });
  const inside = join(folder, 'Dadizi', 'Video.mp4');
  mkdirSync(dirname(inside), { recursive: true });
  expect(await write(inside)).toEqual({ savedPath: inside });
  await expect(write(inside, 0)).rejects.toThrow('Video data is empty');
  const profile = join(folder, '.profile');
  // This is stopped by the general path check in handleCapture, before the handler runs. After the
  // grant below, that check passes and the handler's own rule for the folder refuses the path.
  await expect(write(profile)).rejects.toThrow('not a capture');
  // Files that the user has chosen may be read, but not overwritten.
  grantFileAccess(profile);
  await expect(write(profile)).rejects.toThrow('outside the captures folder');
});
