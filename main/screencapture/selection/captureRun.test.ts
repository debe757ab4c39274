/*
 * Tests what `runCaptureWithFocusRestore` does to the app window and the focus state when a
 * capture succeeds, is cancelled or fails. The window is a fake whose `visible` and `focused` can
 * be set and read directly. The handoff and the place where the capture began are read through
 * `captureFocus`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { BrowserWindow, resetFakeElectron } from '../../testing/fakeElectron';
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
  resetFakeElectron();
  // The handoff outlives a test, since a successful capture leaves it active, so it must be
  // cleared separately from the fake windows.
  clearCaptureHandoff();
  win = new BrowserWindow();
  win.visible = true;
});

test('after a capture, the app window is shown again without the keyboard focus, because the editor opens next', async () => {
  // The capture returns the visibility it sees while it runs, so `false` proves that the window
  // was hidden by then.
  expect(await run(async () => win.visible)).toBe(false);
  expect(win).toMatchObject({ visible: true, focused: false });
  expect(isCaptureHandoffActive()).toBe(true);
  expect(captureBeganOnScreen()).toBe(false);
});

test('a cancelled capture that began in the app shows the hidden app window again, with the keyboard focus', async () => {
  // The window has the focus when the capture starts. This is what makes the capture count as
  // begun in the app, and why the focus comes back at the end.
  win.focused = true;
  const cancelled = () =>
    run(() => {
      // The area selection has closed, so another program has the focus.
      win.focused = false;
      return Promise.reject(new Error('Area capture cancelled'));
    });
  expect(await nullIfCancelled(cancelled)).toBeNull();
  expect(win).toMatchObject({ visible: true, focused: true });
  expect(captureBeganOnScreen()).toBe(true);
  // No editor opens after a cancellation, so no handoff may stay active.
  expect(isCaptureHandoffActive()).toBe(false);
});

test('an open capture dialog closes before a screenshot is taken', async () => {
  const onResult = vi.fn();
  captureDialog.open({ kind: 'window-picker', requestId: 'a' }, onResult);
  // The capture counts the windows that exist while it runs. Only the app window may be left, so
  // the dialog has closed before and not after.
  expect(await run(async () => BrowserWindow.all.length)).toBe(1);
  expect(onResult).toHaveBeenCalledWith({ kind: 'cancel', requestId: 'a' });
});

test('when a capture fails, the error is passed on and the hidden app window is shown again', async () => {
  // `nullIfCancelled` turns only a cancellation into null, so this error must still reach the
  // caller.
  await expect(nullIfCancelled(() => run(() => Promise.reject(new Error('no screen'))))).rejects.toThrow('no screen');
  expect(win).toMatchObject({ visible: true, focused: false });
});

test('only the first step of a capture decides whether the capture began in the app', async () => {
  // The window has no focus in this test. If the step decided anew, the value would change from
  // true to false.
  setCaptureBeganOnScreen(true);
  // In this later step, no window has the keyboard focus, for example because a dialog has just closed. The capture has
  // still begun in the app.
  await runCaptureWithFocusRestore(win as never, async () => {}, { isStep: true });
  expect(captureBeganOnScreen()).toBe(true);
});
