/*
 * Checks how large the main window opens, where it opens and what closing it does on macOS. The
 * placement tests write a saved state to a temporary file, load it against two fake displays and
 * compare the resulting rectangle. Fake timers drive the delayed saving, and the full-screen test
 * emits the window event by hand, so no test waits for real time or a real window.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { hostState } from '../startup/hostState';
import { app, BrowserWindow, screen } from '../testing/fakeElectron';
import { temporaryFolder } from '../testing/temporaryFolder';
import { defaultWindowSize, minimumWindowSize } from './defaultWindowSize';
import { hideWindowOnClose } from './hideWindowOnClose';
import { loadWindowPlacement } from './loadWindowPlacement';

vi.mock('electron', () => import('../testing/fakeElectron'));

// The expected size is 90 percent of the work area, with limits. For 1000 by 600, the height of
// 540 is raised to 550; for 911 by 472, 550 would not fit, so the height is the full 472. An empty
// work area gives null.
it.each([
  [1000, 600, { width: 900, height: 550 }],
  [2560, 1440, { width: 2304, height: 1296 }],
  [911, 472, { width: 820, height: 472 }],
  [0, 0, null],
])('on a work area of %i by %i pixels, the default size of the main window is %o', (width, height, expected) => {
  expect(defaultWindowSize({ width, height })).toEqual(expected);
});

it('the minimum size of the main window fits the smallest display', () => {
  expect(minimumWindowSize([{ width: 2560, height: 1400 }])).toEqual({ width: 800, height: 550 });
  expect(
    minimumWindowSize([
      { width: 2560, height: 1400 },
      { width: 683, height: 344 },
    ]),
  ).toEqual({ width: 683, height: 344 });
});

describe('the position of the main window', () => {
  const size = { width: 1000, height: 700 };
  // Centred on the first display: (1600 - 1000) / 2 = 300 and (900 - 700) / 2 = 100.
  const centre = { x: 300, y: 100, width: 1000, height: 700 };
  let file = '';

  beforeEach(() => {
    vi.useFakeTimers();
    file = join(temporaryFolder(), 'window-state.json');
    screen.displays = [
      { workArea: { x: 0, y: 0, width: 1600, height: 900 } },
      { workArea: { x: 1600, y: 0, width: 1280, height: 1024 } },
    ];
  });
  afterEach(() => {
    vi.useRealTimers();
  });

  // A saved place survives while enough of it can be reached: at x -900, a strip of 100 pixels is
  // still on screen, and a window from 1000 to 2700 fits across both displays, which end at 2880.
  // Otherwise the window is centred on the first display, and a size that is too large is cut
  // first: 1200 by 1100 becomes 1200 by 900 at x 200.
  it.each([
    ['at the first start', undefined, centre],
    ['if the file with its position is damaged', '{"x":', centre],
    ['if the file with its position contains no numbers', '{"x":null,"y":"1","width":1,"height":1}', centre],
    ['if it was on the second display', { x: 1700, y: 50, ...size }, { x: 1700, y: 50, ...size }],
    ['if it was partly outside the screen', { x: -900, y: 40, ...size }, { x: -900, y: 40, ...size }],
    ['if its display was removed', { x: 5000, y: 50, ...size }, centre],
    ['if its title bar was above the display', { x: 10, y: -200, ...size }, centre],
    [
      'if it was larger than all displays',
      { x: 0, y: 0, width: 1200, height: 1100 },
      { x: 200, y: 0, width: 1200, height: 900 },
    ],
    [
      'if it was taller than its display',
      { x: 50, y: 0, width: 1000, height: 1000 },
      { x: 300, y: 0, width: 1000, height: 900 },
    ],
    [
      'if it was across both displays',
      { x: 1000, y: 0, width: 1700, height: 900 },
      { x: 1000, y: 0, width: 1700, height: 900 },
    ],
    [
      'if it was outside all displays and too large',
      { x: 9999, y: 0, width: 3000, height: 2000 },
      { x: 0, y: 0, width: 1600, height: 900 },
    ],
  ])('the main window opens in the right place %s', (_case, saved, expected) => {
    // Strings are written unchanged so that a case can hold broken JSON; without a saved value,
    // the file doesn't exist.
    if (saved) writeFileSync(file, typeof saved === 'string' ? saved : JSON.stringify(saved));
    expect(loadWindowPlacement(file, size).place).toEqual(expected);
  });

  it('the position of the main window is saved half a second after the last change, and when the window closes', () => {
    const win = new BrowserWindow({ x: 5, y: 6, ...size });
    loadWindowPlacement(file, size).manage(win as never);
    win.emit('move');
    vi.advanceTimersByTime(400);
    // The resize at 400 ms restarts the half second, so nothing is on disk at 800 ms and the file
    // appears at 900 ms.
    win.emit('resize');
    vi.advanceTimersByTime(400);
    expect(() => readFileSync(file)).toThrow();
    vi.advanceTimersByTime(100);
    expect(loadWindowPlacement(file, size).place).toEqual({ x: 5, y: 6, ...size });
    // Changing the bounds directly emits no event, so only the close can have saved the 7.
    win.bounds.x = 7;
    win.close();
    expect(loadWindowPlacement(file, size).place.x).toBe(7);
  });
});

describe('closing the main window on macOS', () => {
  it('if the main window is in full screen, closing it first leaves full screen and then hides the app', () => {
    hostState.isQuitting = false;
    const win = new BrowserWindow();
    hideWindowOnClose(win as never, 'darwin');
    win.close();
    expect(app.hide).toHaveBeenCalledTimes(1);

    win.fullScreen = true;
    win.setFullScreen = (on) => {
      win.fullScreen = on;
    };
    win.close();
    expect([win.fullScreen, app.hide.mock.calls.length]).toEqual([false, 1]);
    win.emit('leave-full-screen');
    expect([win.destroyed, app.hide.mock.calls.length]).toEqual([false, 2]);
  });
});
