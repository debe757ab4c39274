/*
 * Opens recording controls, a capture bar and two toasts in different orders, and checks that they
 * stay on the screen without covering each other. The real placement functions choose the first
 * positions, and the functions of `cornerWindows` then resolve the conflicts.
 */
import { expect, test, vi } from 'vitest';
import { resolveToastPosition } from '../../../packages/zozuri-lib/main/toast/toastPosition';
import { placeCaptureBar } from '../../captureBar/captureBarPlacement';
import { BrowserWindow, resetFakeElectron, screen } from '../../testing/fakeElectron';
import { placeOverlayBar } from '../recording/placeOverlayBar';
import { claimRecordingTransport, releaseRecordingTransport } from '../recording/recordingTransport';
import { makeRoomForControls, moveToastsAside, preventToastOverlap, registerCornerWindow } from './cornerWindows';

vi.mock('electron', () => import('../../testing/fakeElectron'));

let leaveCorner = () => {};
/**
 * Each function opens its part and then reports it as the app would. The controls are claimed
 * before `makeRoomForControls`, which looks up their bounds. Registering the bar doesn't move
 * anything, so `moveToastsAside` has to follow.
 */
const parts = {
  controls: (area: Electron.Rectangle) => {
    const overlayWindow = new BrowserWindow({ ...placeOverlayBar(area, area) });
    claimRecordingTransport({ surface: 'overlay', ownerId: 0, overlayWindow: overlayWindow as never });
    makeRoomForControls();
  },
  bar: () => {
    const bar = new BrowserWindow({ ...placeCaptureBar(null) });
    leaveCorner = registerCornerWindow({
      bounds: () => bar.getBounds(),
      makeRoom: () => bar.setBounds(placeCaptureBar(null)),
    });
    moveToastsAside();
  },
  toasts: (workArea: Electron.Rectangle, corner: string) => {
    // Both toasts ask for the same corner, so the second would cover the first if it weren't
    // moved.
    for (const size of [
      { width: 384, height: 124 },
      { width: 340, height: 116 },
    ]) {
      const place = resolveToastPosition({ corner, workArea, toastW: size.width, toastH: size.height });
      preventToastOverlap(new BrowserWindow({ ...place, ...size }) as never);
    }
  },
};

test.each(
  ['top-left', 'top-right', 'bottom-left', 'bottom-right'].flatMap((corner) =>
    (['controls bar toasts', 'toasts bar controls', 'bar toasts controls'] as const).map((order) => ({
      corner,
      order,
    })),
  ),
)('windows in the corner $corner do not overlap when opened in the order $order', ({ corner, order }) => {
  const displays = [...screen.displays];
  // The second area is tight: the toasts take 240 of its 344 pixels in height, so the windows
  // can't simply be stacked.
  for (const area of [
    { x: 0, y: 0, width: 1600, height: 900 },
    { x: 0, y: 0, width: 683, height: 344 },
  ]) {
    resetFakeElectron();
    screen.displays = [{ ...displays[0], bounds: area, workArea: area } as never];
    for (const part of order.split(' ') as (keyof typeof parts)[]) parts[part](area, corner);
    const places = BrowserWindow.all.map((win) => win.getBounds());
    const covered = new Set<string>();
    for (const { x, y, width, height } of places) {
      expect([x >= 0, y >= 0, x + width <= area.width, y + height <= area.height]).not.toContain(false);
      for (const other of places) {
        // Windows whose edges touch count as apart.
        const isApart =
          other.x >= x + width || other.x + other.width <= x || other.y >= y + height || other.y + other.height <= y;
        // Two windows that overlap at different positions add two entries, one for each direction.
        // If two share a position, their entries are the same text and the number falls below
        // four.
        if (!isApart) covered.add(`${x},${y} ${other.x},${other.y}`);
      }
    }
    // Each of the four windows is also compared with itself, so there are always four overlaps.
    expect([places.length, covered.size]).toEqual([4, 4]);
    // The claim and the registration outlive the windows, so they would affect the next area.
    releaseRecordingTransport('overlay');
    leaveCorner();
    for (const win of [...BrowserWindow.all]) win.close();
  }
  screen.displays = displays;
});
