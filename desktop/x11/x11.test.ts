/*
 * Runs the X11 code against a real X server and window manager, with other programs as its
 * counterparts. The setup starts the display, then a separate client with one window, and leaves
 * the matching native window in a variable that the window tests share. The tests change that
 * window in turn and depend on their order, since each begins with the position and state that the
 * previous one left. Other processes take time to react, so results are mostly polled until they
 * match. Input and clipboard traffic come from xdotool and xclip.
 */
import { execFile, spawn } from 'node:child_process';
import { promisify } from 'node:util';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import x11, { type XClient } from 'x11';
import { nativeImage } from '../app/nativeImage';
import { clipboard, startClipboard } from './clipboard';
import { captureArea } from './desktopCapturer';
import { findNativeWindow } from './findNativeWindow';
import { globalShortcut } from './globalShortcut';
import { parseKeyCombination } from './keys';
import type { NativeWindow } from './NativeWindow';
import { screen } from './screen';
import { startTestDisplay } from './testDisplay';

const run = promisify(execFile);
let display: Awaited<ReturnType<typeof startTestDisplay>>;
let program: { client: XClient; root: number; window: number };
let win: NativeWindow;

/** Another program with one window, as Chromium is for the layer. */
function startProgram(): Promise<typeof program> {
  return new Promise((resolve) => {
    x11.createClient({ display: display.display }, (_error, { client, screen: [first] }) => {
      const root = first?.root ?? 0;
      const window = client.AllocID();
      client.CreateWindow(window, root, 50, 60, 300, 200, 0, 0, 0, 0, { backgroundPixel: 0xff8000, eventMask: 0 });
      // The title is set here and again under `_NET_WM_NAME`, whose atom must first be requested
      // from the server. The window is mapped only in that callback, so it already has both titles
      // when it appears.
      client.ChangeProperty(0, window, 39, 31, 8, 'page window-17');
      client.InternAtom(false, '_NET_WM_NAME', (_problem, name) => {
        client.ChangeProperty(0, window, name, 31, 8, 'page window-17');
        client.MapWindow(window);
      });
      // Resolves before the window is mapped, so callers must still wait until it is visible.
      resolve({ client, root, window });
    });
  });
}

beforeAll(async () => {
  display = await startTestDisplay();
  // The window manager sets this property on the root window. Until then, xprop prints no window
  // ID and the check is repeated.
  await vi.waitFor(
    async () => expect((await run('xprop', ['-root', '_NET_SUPPORTING_WM_CHECK'])).stdout).toContain('window id'),
    { timeout: 5000 },
  );
  await screen.start();
  // The search starts before the window exists, so its result is awaited only after the program
  // has started.
  const found = findNativeWindow('window-17');
  program = await startProgram();
  win = (await found) as NativeWindow;
}, 15_000);

// The variables are still undefined if the setup failed early, hence the optional calls.
afterAll(async () => {
  program?.client.terminate();
  await display?.stop();
});

/**
 * Reads the state again on each attempt and compares only the given fields, so a test names just
 * what it expects to change.
 */
const becomes = (expected: object) => vi.waitFor(() => expect(win.state).toMatchObject(expected), { timeout: 3000 });

describe('a window', () => {
  it('is where it was put, with and without a frame, also after it was hidden', async () => {
    await becomes({ visible: true });
    const bounds = { x: 120, y: 140, width: 420, height: 260 };
    win.setBounds(bounds);
    await becomes({ bounds });
    win.setFrame(false);
    // Only the position is given. The size must stay 420 by 260, although the frame has just been
    // removed.
    win.setBounds({ x: 100, y: 100 });
    await becomes({ bounds: { ...bounds, x: 100, y: 100 } });
    win.hide();
    await becomes({ visible: false });
    win.show(true);
    await becomes({ visible: true, focused: true, bounds: { ...bounds, x: 100, y: 100 } });
  });

  it('goes through the states that the window manager knows', async () => {
    // The bounds that the previous test left. Leaving the maximised state or full screen must
    // bring back exactly these.
    const { bounds } = win.state;
    win.maximize();
    await becomes({ maximized: true });
    win.restore();
    await becomes({ maximized: false, bounds });
    win.setFullScreen(true);
    // The size of the whole screen that the test display is started with.
    await becomes({ fullScreen: true, bounds: { x: 0, y: 0, width: 1000, height: 700 } });
    win.setFullScreen(false);
    await becomes({ fullScreen: false, bounds });
    win.minimize();
    await becomes({ minimized: true });
    win.restore();
    await becomes({ minimized: false, visible: true });
  });

  it('can be seen in a still of the screen', async () => {
    // A point 10 pixels inside the window shows its background 0xff8000, which is read back as red
    // 255, green 128 and blue 0, with full opacity.
    const { x, y } = win.state.bounds;
    await vi.waitFor(async () => {
      const still = await captureArea({ x: x + 10, y: y + 10, width: 1, height: 1 });
      expect([...still.toPixels().rgba]).toEqual([0xff, 0x80, 0x00, 0xff]);
    });
  });
});

it('knows the display and follows the cursor', async () => {
  expect(screen.getPrimaryDisplay().size).toEqual({ width: 1000, height: 700 });
  // The rectangle is far to the right of the screen, which is 1000 pixels wide, but a display must
  // still be returned.
  expect(screen.getDisplayMatching({ x: 5000, y: 0, width: 1, height: 1 }).id).toBe(1);
  await run('xdotool', ['mousemove', '321', '123']);
  await vi.waitFor(() => expect(screen.getCursorScreenPoint()).toEqual({ x: 321, y: 123 }));
});

it('hears a shortcut whatever has the focus, and gives the keys back', async () => {
  const pressed = vi.fn();
  expect(globalShortcut.register('Control+Shift+K', pressed)).toBe(true);
  expect(globalShortcut.register('Control+Shift+K', pressed)).toBe(false);
  // Each attempt presses the keys again, so the callback may run more than once and its calls
  // aren't counted.
  await vi.waitFor(async () => {
    await run('xdotool', ['key', 'ctrl+shift+k']);
    expect(pressed).toHaveBeenCalled();
  });
  globalShortcut.unregisterAll();
  expect(globalShortcut.isRegistered('Control+Shift+K')).toBe(false);
  expect(() => parseKeyCombination('Control+Nothing')).toThrow(TypeError);
});

describe('the clipboard', () => {
  // Each repetition is 12 bytes in UTF-8, so the text has 720,000 bytes. It also contains
  // characters of two and four bytes, which shows whether the text is decoded correctly after a
  // long transfer.
  const long = 'schön 👍 '.repeat(60_000);

  it('gives other programs what was copied, however long', async () => {
    await startClipboard();
    clipboard.write({ text: long, html: '<b>x</b>' });
    const paste = (type: string) =>
      run('xclip', ['-selection', 'clipboard', '-o', '-t', type], { maxBuffer: 1e8 }).then(({ stdout }) => stdout);
    // Once this short paste succeeds, the clipboard belongs to this app, so the long text below
    // needs no retry.
    await vi.waitFor(async () => expect(await paste('text/html')).toBe('<b>x</b>'));
    expect(await paste('UTF8_STRING')).toBe(long);
  });

  it('has what other programs copy at hand', async () => {
    // Returns before xclip has taken over the clipboard, so the caller must poll for the new
    // contents.
    const copy = (type: string, data: string | Buffer) => {
      const tool = spawn('xclip', ['-selection', 'clipboard', '-t', type], { stdio: ['pipe', 'ignore', 'ignore'] });
      tool.stdin.end(data);
    };
    // The added “!” distinguishes this text from the one that this app copied in the previous
    // test.
    copy('UTF8_STRING', `${long}!`);
    await vi.waitFor(() => expect(clipboard.readText()).toBe(`${long}!`), { timeout: 3000 });
    const picture = nativeImage.createFromBuffer(Buffer.from([1, 2, 3, 255]), { width: 1, height: 1 });
    copy('image/png', picture.toPNG());
    await vi.waitFor(() => expect(clipboard.readImage().getSize()).toEqual({ width: 1, height: 1 }), { timeout: 3000 });
    // A new copy replaces everything from the previous one, so no text is left beside the picture.
    expect([clipboard.readText(), clipboard.availableFormats()]).toEqual(['', ['image/png']]);
  });
});
