/*
 * Checks, with a fake Electron, that a request is answered once and that answers for an earlier
 * request don't reach a later one. The tests call the manager directly and collect what it
 * delivers in `answers`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CaptureDialogAnswer } from '../../../common/captureRecords';
import { BrowserWindow, resetFakeElectron } from '../../testing/fakeElectron';
import { CaptureDialogManager } from './CaptureDialogManager';

// Vitest moves this call above the imports, so the manager also gets the fake `BrowserWindow`.
vi.mock('electron', () => import('../../testing/fakeElectron'));

let dialog: CaptureDialogManager;
const answers: CaptureDialogAnswer[] = [];

beforeEach(() => {
  resetFakeElectron();
  dialog = new CaptureDialogManager();
  answers.length = 0;
});

/** Opens the dialog, and closes it when there is a result, as the IPC handler does. */
const open = (requestId: string, kind: 'window-picker' | 'video-settings' = 'window-picker') =>
  dialog.open({ kind, requestId }, (answer) => {
    answers.push(answer);
    dialog.close();
  });
const windows = () => BrowserWindow.all as BrowserWindow[];

test('closing the window of the capture dialog counts as cancelling, and later results are ignored', () => {
  open('a');
  windows()[0]?.close();
  // The closed window has already cleared the payload, so the ID check doesn't apply, and only
  // `settled` stops this second answer.
  dialog.deliver({ kind: 'cancel', requestId: 'a' });
  expect(answers).toEqual([{ kind: 'cancel', requestId: 'a' }]);
});

test('a second capture dialog cancels the first one and gets its own result', () => {
  open('a');
  const [old] = windows();
  // Simulates a window that takes some time to close.
  if (old) old.close = () => true;
  // Cancels "a", whose handler calls `close()`. The old window remains but counts as closing, so
  // "b" gets a second window.
  open('b', 'video-settings');
  const [, fresh] = windows();
  expect(fresh?.title).toBe('Capture Video');
  expect(dialog.getWindow()).toBe(fresh);
  // The late end of the old window must leave "b" open and unanswered.
  old?.destroy();
  // Carries the ID "a" while "b" is open, so it must be dropped without using up the one answer of
  // "b".
  dialog.deliver({ kind: 'window-picker', requestId: 'a', windowId: 'window:1:0' });
  const settings = { videoMode: 'screen' };
  dialog.deliver({ kind: 'video-settings', requestId: 'b', settings });
  expect(answers).toEqual([
    { kind: 'cancel', requestId: 'a' },
    { kind: 'video-settings', requestId: 'b', settings },
  ]);
  expect(windows()).toEqual([]);
});
