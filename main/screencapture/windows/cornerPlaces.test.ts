/*
 * Checks where toasts go when recording controls share their corner, whichever of them comes
 * first. The windows are fakes with fixed bounds, so exact positions can be compared.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { BrowserWindow, resetShell } from '../../testing/fakeElectron';
import { claimRecordingTransport, releaseRecordingTransport } from '../recording/recordingTransport';
import { setPopupCorner } from '../uploads/popupCorner';
import { keepToastClear, makeRoomForControls } from './cornerPlaces';

vi.mock('electron', () => import('../../testing/fakeElectron'));

beforeEach(() => {
  resetShell();
  // Vitest runs the returned function after each test. The list of windows is copied because
  // closing a window may change it.
  return () => {
    releaseRecordingTransport('overlay');
    for (const win of [...BrowserWindow.all]) win.close();
  };
});

const windowAt = (y: number, height: number) => new BrowserWindow({ x: 900, y, width: 400, height });
const toastAt = (y: number, height: number) => {
  const win = windowAt(y, height);
  keepToastClear(win as never);
  return win;
};
const record = (controls: BrowserWindow) =>
  claimRecordingTransport({ surface: 'overlay', ownerId: 0, overlayWindow: controls as never });

// At the top, the controls end at 16 + 274 = 290. With a gap of 8, the first toast moves to 298
// and ends at 422, so the second moves to 430.
test.each([
  ['top-right', 16, [298, 430]],
  ['bottom-right', 700, [444, 576]],
])('toasts %s cover neither each other nor the controls of a recording that begins', (corner, y, places) => {
  setPopupCorner(corner);
  const [meeting, upload] = [toastAt(y, 124), toastAt(y, 116)];
  record(corner === 'top-right' ? windowAt(16, 274) : windowAt(700, 274));
  makeRoomForControls();
  expect([meeting.bounds.y, upload.bounds.y]).toEqual(places);
});

test('a toast that comes up during a recording stands beside its controls', () => {
  // `makeRoomForControls` isn't called here: the toast has to find its place when it opens.
  setPopupCorner('top-right');
  record(windowAt(16, 274));
  expect(toastAt(16, 124).bounds.y).toBe(298);
});
