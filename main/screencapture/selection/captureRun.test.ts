import { beforeEach, expect, test, vi } from 'vitest';
import { BrowserWindow, resetShell } from '../../testing/fakeElectron';
import { captureBeganOnScreen, clearCaptureHandoff, isCaptureHandoffActive } from '../focus/captureFocus';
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

test('any other failure reaches the page', async () => {
  await expect(nullIfCancelled(() => run(() => Promise.reject(new Error('no screen'))))).rejects.toThrow('no screen');
  expect(win.visible).toBe(true);
});
