import { beforeEach, expect, test, vi } from 'vitest';
import { BrowserWindow, resetShell } from '../../testing/fakeElectron';
import { captureDialog } from '../dialog/captureDialog';
import {
  captureBeganOnScreen,
  clearCaptureHandoff,
  isCaptureHandoffActive,
  setCaptureBeganOnScreen,
} from '../focus/captureFocus';
import { nullIfCancelled, runCaptureWithFocusRestore } from './runCaptureWithFocusRestore';

vi.mock('electron', () => import('../../testing/fakeElectron'));

let win: BrowserWindow;
const run = <Result>(capture: () => Promise<Result>) =>
  runCaptureWithFocusRestore(win as never, capture, { hideSender: true, expectsHandoff: true });

beforeEach(() => {
  resetShell();
  clearCaptureHandoff();
  win = new BrowserWindow();
  win.visible = true;
});

test('after a finished capture, the window that has requested it is shown again but not focused, because the editor opens next', async () => {
  expect(await run(async () => win.visible)).toBe(false);
  expect(win).toMatchObject({ visible: true, focused: false });
  expect(isCaptureHandoffActive()).toBe(true);
  expect(captureBeganOnScreen()).toBe(false);
});

test('after a cancelled capture, the window that has requested it is focused if the user is in the app', async () => {
  const other = new BrowserWindow();
  other.focused = true;
  const cancelled = () => run(() => Promise.reject(new Error('Area capture cancelled')));
  expect(await nullIfCancelled(cancelled)).toBeNull();
  expect(win).toMatchObject({ visible: true, focused: true });
  expect(captureBeganOnScreen()).toBe(true);
  expect(isCaptureHandoffActive()).toBe(false);
});

test('an open capture dialog closes before a screenshot is taken', async () => {
  const onResult = vi.fn();
  captureDialog.open({ kind: 'window-picker', requestId: 'a' }, onResult);
  expect(await run(async () => BrowserWindow.all.length)).toBe(1);
  expect(onResult).toHaveBeenCalledWith({ kind: 'cancel', requestId: 'a' });
});

test('an error that is not a cancellation reaches the page', async () => {
  await expect(nullIfCancelled(() => run(() => Promise.reject(new Error('no screen'))))).rejects.toThrow('no screen');
  expect(win.visible).toBe(true);
});

test('only the first step of a capture decides whether the capture began in the app', async () => {
  setCaptureBeganOnScreen(true);
  // The dialog of the previous step has closed, so no window has the focus. This must not look as if the capture had
  // begun in another program.
  await runCaptureWithFocusRestore(win as never, async () => {}, { isStep: true });
  expect(captureBeganOnScreen()).toBe(true);
});
