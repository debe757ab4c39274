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

test('a finished capture brings the window back without the focus, and opens the way for its editor', async () => {
  expect(await run(async () => win.visible)).toBe(false);
  expect(win).toMatchObject({ visible: true, focused: false });
  expect(isCaptureHandoffActive()).toBe(true);
  expect(captureBeganOnScreen()).toBe(false);
});

test('a cancelled capture gives the focus back to a person who is in the client', async () => {
  const other = new BrowserWindow();
  other.focused = true;
  const cancelled = () => run(() => Promise.reject(new Error('Area capture cancelled')));
  expect(await nullIfCancelled(cancelled)).toBeNull();
  expect(win).toMatchObject({ visible: true, focused: true });
  expect(captureBeganOnScreen()).toBe(true);
  expect(isCaptureHandoffActive()).toBe(false);
});

test('the dialog of another capture is gone before the picture is taken', async () => {
  const answer = vi.fn();
  captureDialog.open({ kind: 'window-picker', requestId: 'a' }, answer);
  expect(await run(async () => BrowserWindow.all.length)).toBe(1);
  expect(answer).toHaveBeenCalledWith({ kind: 'cancel', requestId: 'a' });
});

test('any other failure reaches the page', async () => {
  await expect(nullIfCancelled(() => run(() => Promise.reject(new Error('no screen'))))).rejects.toThrow('no screen');
  expect(win.visible).toBe(true);
});

test('a step of a capture leaves it where it began', async () => {
  setCaptureBeganOnScreen(true);
  // The dialog that was before it has gone, and nothing has the focus.
  await runCaptureWithFocusRestore(win as never, async () => {}, { isStep: true });
  expect(captureBeganOnScreen()).toBe(true);
});
