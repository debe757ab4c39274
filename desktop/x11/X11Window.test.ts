/*
 * Runs real windows on a test display with a window manager and checks two views of them: `state`,
 * which may already contain requested values, and the output of `xwininfo` and `xprop`, which
 * comes from the X server. Each test opens its own windows through `open`, changes them through
 * `NativeWindow`, and polls with `eventually` until the change has arrived. `display` and
 * `program` are shared variables that `start` fills, so it must run before `open`. The first suite
 * starts them once for all its tests, the second within its test, after setting the scale.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { findNativeWindow } from './findNativeWindow';
import type { NativeWindow } from './NativeWindow';
import { describeWithDisplay, eventually, startTestDisplay, startTestProgram, type TestProgram } from './testDisplay';

const run = promisify(execFile);
/**
 * A bit of the event mask that is passed to `ChangeWindowAttributes`, not the type of an event.
 */
const BUTTON_PRESS = 4;
/**
 * Waits a little longer than `SETTLE_MS`, to check that nothing changes any more. To wait for a change, use
 * `eventually`, because a busy machine may need longer.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 300));

let display: Awaited<ReturnType<typeof startTestDisplay>>;
let program: TestProgram;

async function start() {
  display = await startTestDisplay();
  program = await startTestProgram(display.display);
}

/**
 * The optional calls cover a `start` that failed before it assigned both variables.
 */
async function stop() {
  program?.stop();
  await display?.stop();
}

/**
 * The search starts before the program opens the window and is awaited only afterwards, because
 * the window appears only through the call in between.
 */
async function open(title: string): Promise<NativeWindow> {
  const found = findNativeWindow(title);
  program.open(`page ${title}`, 0xff8000);
  const window = await found;
  if (!window) throw new Error(`No window ${title}`);
  return window;
}

/**
 * Returns the window's real position and size from the X server, because `state` may contain values that are only
 * requested.
 */
async function place({ id }: NativeWindow) {
  const { stdout } = await run('xwininfo', ['-id', String(id)]);
  // If a line is missing from the output, its value becomes NaN. This equals no expected number,
  // so `isAt` tries again.
  const [x, y, width, height] = [/left X:\s+(-?\d+)/, /left Y:\s+(-?\d+)/, /Width: (\d+)/, /Height: (\d+)/].map(
    (part) => Number(part.exec(stdout)?.[1]),
  );
  return { x, y, width, height };
}

const property = async ({ id }: NativeWindow, name: string, ...format: string[]) =>
  (await run('xprop', ['-id', String(id), ...format, name])).stdout;

/**
 * Reads `window.state` anew on each attempt, because the tracker replaces the object instead of
 * changing it. Properties missing from `expected` are not compared.
 */
const becomes = (window: NativeWindow, expected: object) =>
  eventually(() => expect(window.state).toMatchObject(expected));

const isAt = (window: NativeWindow, bounds: object) =>
  eventually(async () => expect(await place(window)).toEqual(bounds));

describeWithDisplay('a window under a window manager', () => {
  beforeAll(start);
  afterAll(stop);

  it('a window keeps its position when its frame is removed or added, and when it is hidden and shown again', async () => {
    const window = await open('window-1');
    await becomes(window, { visible: true, focused: true });
    const bounds = { x: 120, y: 140, width: 420, height: 260 };
    const changes = vi.fn();
    window.onStateChanged(changes);
    window.setBounds(bounds);
    // Checked without waiting, because `setBounds` puts the requested values into `state` before
    // it returns.
    expect(window.state.bounds).toEqual(bounds);
    await isAt(window, bounds);
    // Listeners must get only the requested position, even while the window is still moving.
    for (const [state] of changes.mock.calls) expect(state.bounds).toEqual(bounds);
    window.setFrame(false);
    window.setBounds({ x: 100, y: 100 });
    await isAt(window, { ...bounds, x: 100, y: 100 });
    window.setFrame(true);
    await isAt(window, { ...bounds, x: 100, y: 100 });
    window.hide();
    // Only x and width change here. The window keeps y 100 and height 260 from before, which gives
    // the values in `shownAt`.
    window.setBounds({ x: 130, width: 400 });
    expect(window.state).toMatchObject({ visible: false, focused: false });
    // Gives late events time to arrive. They must not make the hidden window count as visible or
    // focused again.
    await settled();
    await becomes(window, { visible: false, focused: false });
    window.show(true);
    const shownAt = { x: 130, y: 100, width: 400, height: 260 };
    await isAt(window, shownAt);
    await settled();
    await becomes(window, { visible: true, focused: true, bounds: shownAt });
  });

  it('a window can be maximised, minimised or shown in full screen, and then restored', async () => {
    const window = await open('window-2');
    const { bounds } = window.state;
    window.maximize();
    await becomes(window, { maximized: true });
    window.restore();
    await becomes(window, { maximized: false, bounds });
    window.setFullScreen(true);
    await becomes(window, { fullScreen: true, bounds: { x: 0, y: 0, width: 1000, height: 700 } });
    window.setFullScreen(false);
    await becomes(window, { fullScreen: false, bounds });
    window.minimize();
    // This wait is needed: `restore` shows the window again only if `state.minimized` is true.
    // Otherwise it would just remove the maximised state.
    await becomes(window, { minimized: true });
    window.restore();
    await becomes(window, { minimized: false, visible: true, focused: true });
  });

  it('a maximised window is still maximised after it was hidden and shown again', async () => {
    const window = await open('window-3');
    const bounds = { x: 130, y: 100, width: 400, height: 260 };
    window.setBounds(bounds);
    await isAt(window, bounds);
    await settled();
    window.setAlwaysOnTop(true);
    window.maximize();
    await becomes(window, { maximized: true, bounds: { x: 0, width: 1000 } });
    window.hide();
    // This state is requested while the window is hidden, the one for staying on top while it was
    // visible. Both must be present after `show`.
    window.setSkipTaskbar(true);
    await settled();
    await becomes(window, { visible: false, maximized: true });
    window.show(true);
    // The lookaheads accept the names in any order.
    await eventually(async () =>
      expect(await property(window, '_NET_WM_STATE')).toMatch(/(?=.*ABOVE)(?=.*SKIP_TASKBAR)(?=.*MAXIMIZED_VERT)/),
    );
    await becomes(window, { bounds: { x: 0, width: 1000 } });
    window.restore();
    await becomes(window, { maximized: false, bounds });
  });

  it('a window counts as shown or hidden as soon as the host requests it, even if the window manager is slow', async () => {
    const window = await open('window-8');
    await becomes(window, { visible: true });
    for (const visible of [false, true]) {
      display.manager.kill('SIGSTOP');
      if (visible) window.show(true);
      else window.hide();
      // Longer than the time after which other unconfirmed requests are dropped. A request to show
      // or hide must outlast it.
      await settled();
      const isCounted = window.state.visible;
      // The window manager resumes before the assertion, so that a failure doesn't leave it
      // stopped for the following tests.
      display.manager.kill('SIGCONT');
      expect(isCounted).toBe(visible);
      const inTheEnd = visible ? /Normal/ : /Withdrawn|not found/;
      await eventually(async () => expect(await property(window, 'WM_STATE')).toMatch(inTheEnd));
    }
  });

  it('a window can let clicks through to the window below', async () => {
    const [below, above] = [await open('window-4'), await open('window-5')];
    const clicked: number[] = [];
    program.client.on('event', ({ name, wid }) => name === 'ButtonPress' && clicked.push(wid));
    for (const { id } of [below, above]) program.client.ChangeWindowAttributes(id, { eventMask: BUTTON_PRESS });
    // Both windows cover x 650 to 850 and y 450 to 650, so the click at 700, 500 lies within both.
    for (const window of [below, above]) window.setBounds({ x: 650, y: 450, width: 200, height: 200 });
    above.setFrame(false);
    above.setAlwaysOnTop(true);
    above.setClickThrough(true);
    // Repeats the click, because the window manager may need a moment to arrange the windows.
    const clicksReach = ({ id }: NativeWindow) =>
      eventually(async () => {
        await run('xdotool', ['mousemove', '700', '500', 'click', '1']);
        // Only the last click counts, because earlier attempts may have reached the other window.
        expect(clicked.at(-1)).toBe(id);
      });
    await clicksReach(below);
    above.setClickThrough(false);
    await clicksReach(above);
  });

  it('restores a window icon that Chromium has replaced, and gives dialogs the icon of their parent window', async () => {
    const window = await open('window-6');
    window.setIcon([{ width: 1, height: 1, rgba: Uint8Array.from([1, 2, 3, 255]) }]);
    const icon = () => property(window, '_NET_WM_ICON', '-f', '_NET_WM_ICON', '32x');
    const isOurs = () => eventually(async () => expect(await icon()).toMatch(/0x1, 0x1, 0xff010203$/m));
    await isOurs();
    // Imitates the replacement by writing another 1 × 1 icon from outside. The first icon must
    // then come back without a further call of `setIcon`.
    await run('xprop', ['-id', String(window.id), '-f', '_NET_WM_ICON', '32c', '-set', '_NET_WM_ICON', '1,1,7']);
    await isOurs();
    const dialog = await open('window-7');
    // The dialog has no icon of its own, so `setParent` copies the one that the parent window has
    // at this moment.
    dialog.setParent(window);
    await eventually(async () =>
      expect(await property(dialog, '_NET_WM_ICON', '-f', '_NET_WM_ICON', '32x')).toBe(await icon()),
    );
  });
});

describeWithDisplay('a window on a high-resolution screen', () => {
  afterEach(stop);

  it('positions and sizes of a window are in points instead of pixels', async () => {
    vi.stubEnv('GDK_SCALE', '1.25');
    await start();
    const window = await open('window-7');
    const bounds = { x: 101, y: 103, width: 333, height: 222 };
    window.setBounds(bounds);
    // With 1.25 pixels per point, 101 becomes 126.25 and is rounded to 126, and 222 becomes 277.5
    // and is rounded to 278. In the other direction, 126 / 1.25 = 100.8 gives 101 again, and 278 /
    // 1.25 = 222.4 gives 222.
    await isAt(window, { x: 126, y: 129, width: 416, height: 278 });
    // Afterwards, `state` no longer holds the requested bounds but those converted back from
    // pixels, so the next check covers the rounding too.
    await settled();
    await becomes(window, { bounds });
    vi.unstubAllEnvs();
  });
});
