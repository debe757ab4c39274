/*
 * Tests the displays, the cursor position and the idle time against a real test display. The tests
 * share one X server and must run in this order: the last one expects the cursor position that the
 * second one has read, and then kills the server. A second X client opens the windows that stand
 * for other programs.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { beforeAll, expect, it, vi } from 'vitest';
import { connectX11, x11Connection } from './connectX11';
import { findNativeWindow } from './findNativeWindow';
import { screen } from './screen';
import { systemIdleSeconds } from './systemIdleSeconds';
import { describeWithDisplay, eventually, startTestDisplay, startTestProgram, type TestProgram } from './testDisplay';
import type { XConnection } from './XConnection';

const run = promisify(execFile);

describeWithDisplay('the screen', () => {
  let display: Awaited<ReturnType<typeof startTestDisplay>>;
  let connection: XConnection;
  let program: TestProgram;

  beforeAll(async () => {
    display = await startTestDisplay();
    connection = (await connectX11()) as XConnection;
    // Needs the running test display. Until this has finished, `screen` returns its built-in
    // display of 1280 × 720 points.
    await screen.start();
    program = await startTestProgram(display.display);
    return async () => {
      program.stop();
      await display.stop();
    };
  });

  it('returns the display that is nearest to a rectangle, and reports when a panel makes the work area smaller', async () => {
    const whole = { x: 0, y: 0, width: 1000, height: 700 };
    expect(screen.getPrimaryDisplay()).toMatchObject({ bounds: whole, workArea: whole, scaleFactor: 1 });
    // This rectangle overlaps no display, so the nearest one is returned. `toBe` checks that it is
    // the same stored object and not a copy.
    expect(screen.getDisplayMatching({ x: 5000, y: 0, width: 1, height: 1 })).toBe(screen.getPrimaryDisplay());
    const changed = vi.fn();
    screen.once('display-metrics-changed', changed);
    // The panel reserves the lowest 40 pixels of the screen.
    const panel = program.open('panel', 0x222222);
    // The four numbers are the space reserved at the left, right, top and bottom.
    connection.setProperty(panel, '_NET_WM_STRUT', 'CARDINAL', 32, [0, 0, 0, 40]);
    const workArea = { ...whole, height: 660 };
    // The new work area arrives through an event of the root window, so the test has to wait. Only
    // `workArea` may be listed as changed, because the display itself keeps its size of 1000 ×
    // 700.
    await eventually(() =>
      expect(changed).toHaveBeenCalledWith({}, expect.objectContaining({ workArea }), ['workArea']),
    );
    expect(screen.getPrimaryDisplay().workAreaSize).toEqual({ width: 1000, height: 660 });
  });

  it('returns the current cursor position and the user’s idle time', async () => {
    await run('xdotool', ['mousemove', '321', '123']);
    // The position is requested during the call, so no waiting is needed. With a scale factor of
    // 1, points equal pixels.
    expect(screen.getCursorScreenPoint()).toEqual({ x: 321, y: 123 });
    await eventually(() => expect(systemIdleSeconds()).toBeGreaterThan(0));
    // Each attempt moves the mouse again, because the idle time keeps growing between attempts.
    // The mouse goes away and back, so that it really moves but ends where the next test expects
    // it.
    await eventually(async () => {
      await run('xdotool', ['mousemove', '1', '1', 'mousemove', '321', '123']);
      expect(systemIdleSeconds()).toBe(0);
    });
  });

  it('after the X server has crashed, the last cursor position is still returned, and no windows are found', async () => {
    program.open('page window-3', 0xffffff);
    const window = await findNativeWindow('window-3');
    const closed = vi.fn();
    // Must be registered before the server is killed, or the event could be missed.
    x11Connection()?.onClosed(closed);
    display.kill();
    await eventually(() => expect(closed).toHaveBeenCalled());
    // Must not throw an error, although the connection of this window is closed.
    window?.setBounds({ x: 1 });
    // The server can't answer any more, so this is the position stored by the call in the previous
    // test.
    expect(screen.getCursorScreenPoint()).toEqual({ x: 321, y: 123 });
    expect(await findNativeWindow('window-3')).toBeNull();
  });
});
