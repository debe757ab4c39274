/*
 * Drives real windows on a test X display and compares the app's own view of them with what
 * outside programs see. `xdotool` and `wmctrl` act as the user, `xwininfo` and `xprop` read the
 * state from the X server, and `inPage` reads the state inside the page. The display, the data
 * folder and the browser processes are shared by the tests, whereas windows are destroyed after
 * each one. X, the window manager and Chromium react with a delay, so effects of an action are
 * checked with `eventually`, and event listeners are attached before the action that causes the
 * event.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { app } from '../app/app';
import { windowLifecycle } from '../lifecycle';
import type { DisplayInfo } from '../x11/readDisplays';
import { screen } from '../x11/screen';
import { describeWithDisplay, eventually, startTestDisplay } from '../x11/testDisplay';
import { BrowserWindow } from './BrowserWindow';
import './sourceStreams';
import { fixture, inPage } from './fixtures/testWindows';

/**
 * Reads the first four bytes of the handle as a little-endian number and writes it in the
 * hexadecimal form that the X programs accept. For example, the bytes 05 00 40 01 become
 * 0x1400005.
 */
const nativeId = (window: BrowserWindow) => `0x${window.getNativeWindowHandle().readUInt32LE().toString(16)}`;
/**
 * Blocks until the program ends, and throws if it exits with an error. Without the final line
 * break, the output can be compared exactly or passed on as a window ID.
 */
const run = (program: string, ...values: string[]) => execFileSync(program, values, { encoding: 'utf8' }).trim();

describeWithDisplay('windows under a window manager', () => {
  let userData = '';
  let display: Awaited<ReturnType<typeof startTestDisplay>>;
  beforeAll(async () => {
    display = await startTestDisplay();
    userData = mkdtempSync(join(tmpdir(), 'windows-'));
    // Has to come before the first window, because the default session works out its profile
    // folder from this path once, when it is created.
    app.setPath('userData', userData);
    // In Electron, an app without such a listener quits when its last window closes. Here that
    // happens after each test.
    app.on('window-all-closed', () => {});
  });
  afterEach(() => {
    // `destroy` doesn't ask the `close` listeners, so a window also goes away if a test fails
    // while its listener still refuses to close.
    for (const window of BrowserWindow.getAllWindows()) window.destroy();
  });
  afterAll(async () => {
    // The browser processes are clients of the display, so they end before it does.
    await windowLifecycle()?.endProcesses();
    await display.stop();
  });

  // Returns a window that is loaded and painted but still hidden. The given options come last and
  // replace whole entries, so passing `webPreferences` would also drop the preload script.
  async function open(options: object = {}): Promise<BrowserWindow> {
    const place = { x: 100, y: 120, width: 400, height: 300 };
    // Without throttling, a minimised page keeps drawing frames and still counts as visible, which
    // a test below relies on.
    const webPreferences = { preload: fixture('bridge.cjs'), backgroundThrottling: false };
    const window = new BrowserWindow({ ...place, frame: false, show: false, webPreferences, ...options });
    // Listens before loading starts, because the event can come before `loadFile` has finished. A
    // later listener would then wait forever.
    const painted = new Promise((resolve) => window.once('ready-to-show', resolve));
    await window.loadFile(fixture('page.html'));
    await painted;
    return window;
  }

  it('a window appears only when the host shows it, at the requested position and size', async () => {
    const window = await open();
    expect(run('xwininfo', '-id', nativeId(window))).toContain('IsUnMapped');
    window.show();
    await eventually(() => expect(run('xdotool', 'getactivewindow', 'getwindowname')).toBe('First page'));
    // The window has no frame, so its upper left corner is exactly at the requested position, with
    // no border or title bar to add.
    expect(run('xwininfo', '-id', nativeId(window))).toMatch(
      /upper-left X: +100\n.*upper-left Y: +120\n[\s\S]*Width: 400\n +Height: 300\n[\s\S]*IsViewable/,
    );
    await eventually(() =>
      expect([window.isFocused(), BrowserWindow.getFocusedWindow()?.id]).toEqual([true, window.id]),
    );
    window.hide();
    await eventually(() => expect(run('xwininfo', '-id', nativeId(window))).toContain('IsUnMapped'));
  });

  it('the developer tools open at a useful size, and can reload the page', async () => {
    const window = await open();
    window.show();
    window.webContents.openDevTools();
    await eventually(() => {
      expect(run('xdotool', 'getactivewindow', 'getwindowname')).toContain('DevTools');
      // Asks for the active window again, which by now has to be the tools. If no width is found,
      // the number is NaN, which isn't greater than 600, so the attempt fails.
      expect(
        Number(/Width: (\d+)/.exec(run('xwininfo', '-id', run('xdotool', 'getactivewindow')))?.[1]),
      ).toBeGreaterThan(600);
    });
    // A marker on the old document's global object. It disappears only when a new document
    // replaces the old one.
    await inPage(window, 'window.isOld = true');
    await eventually(async () => {
      // The key goes to the active window, which is the tools and not the page. It is sent again
      // at each attempt, because the tools could miss a key press that comes too early.
      run('xdotool', 'key', 'ctrl+r');
      expect(await inPage(window, 'typeof isOld')).toBe('undefined');
    });
    window.webContents.toggleDevTools();
    await eventually(() => expect(run('wmctrl', '-l')).not.toContain('DevTools'));
  });

  it('a window keeps the shape that the host has set, although Chromium tries to make it rectangular again', async () => {
    const window = await open();
    const form = () => run('xwininfo', '-shape', '-id', nativeId(window));
    window.setShape([{ x: 10, y: 0, width: 300, height: 200 }]);
    window.show();
    // Changes the size by ten pixels after the shape has been set, so that the window is really
    // resized. Once X reports the width 390, the wait below covers the time after the resize.
    window.setBounds({ width: 390, height: 290 });
    await eventually(() => expect(form()).toContain('Width: 390'));
    // Waits, because Chromium could still make the window rectangular again.
    await new Promise((resolve) => setTimeout(resolve, 300));
    // The format is width x height + x + y, so this is the rectangle given above, unchanged
    // although the window is now 390 pixels wide.
    await eventually(() => expect(form()).toContain('Window shape extents:  300x200+10+0'));
    window.setShape([]);
    await eventually(() => expect(form()).toContain('No window shape defined'));
  });

  it('a hidden window ignores the pointer, so that it shows no tooltips over other programs', async () => {
    const window = await open();
    // Reports which element is under a point near the upper left corner. A paragraph means that
    // the page reacts to the pointer there.
    const found = () => window.webContents.executeJavaScript('document.elementFromPoint(20, 20)?.tagName');
    window.show();
    await eventually(async () => expect(await found()).toBe('P'));
    window.hide();
    await eventually(async () => expect(await found()).not.toBe('P'));
    const loaded = once(window.webContents, 'did-finish-load');
    window.reload();
    await loaded;
    // Checked once, without retries, because the reloaded document must already ignore the pointer
    // when it has finished loading.
    expect(await found()).not.toBe('P');
    window.showInactive();
    await eventually(async () => expect(await found()).toBe('P'));
  });

  it('a window keeps its title when it loads a page that has none', async () => {
    const window = await open({ title: 'Ours' });
    window.on('page-title-updated', (event) => event.preventDefault());
    // `open` has already loaded a page with the title "First page", before the listener could keep
    // that title out. So the title has to be set again.
    window.setTitle('Ours');
    await window.loadURL('data:text/plain,untitled');
    // Waits, because Chromium could still replace the title with the address.
    await new Promise((resolve) => setTimeout(resolve, 400));
    await eventually(() => expect(run('xdotool', 'getwindowname', nativeId(window))).toBe('Ours'));
  });

  it('the host gets an event when the user maximises or minimises a window', async () => {
    const window = await open();
    const events: string[] = [];
    for (const name of ['maximize', 'unmaximize', 'minimize', 'restore']) window.on(name, () => events.push(name));
    window.show();
    await eventually(() => expect(window.isFocused()).toBe(true));
    // Acts from outside, as the user would through the window manager. Both directions are in one
    // request, so the window is maximised in a single step.
    run('wmctrl', '-i', '-r', nativeId(window), '-b', 'add,maximized_vert,maximized_horz');
    // This is the size of the whole test display.
    await eventually(() => expect(window.getBounds()).toEqual({ x: 0, y: 0, width: 1000, height: 700 }));
    expect(window.getNormalBounds()).toEqual({ x: 100, y: 120, width: 400, height: 300 });
    window.unmaximize();
    await eventually(() => expect(window.getBounds()).toMatchObject({ x: 100, width: 400 }));
    run('xdotool', 'windowminimize', nativeId(window));
    await eventually(() => expect(window.isMinimized()).toBe(true));
    window.restore();
    // Compares the complete list, so an event that is emitted twice, or a `restore` after
    // `unmaximize`, also fails the test.
    await eventually(() => expect(events).toEqual(['maximize', 'unmaximize', 'minimize', 'restore']));
  });

  it('a window moves when the user drags the title bar that its page draws', async () => {
    const window = await open();
    window.show();
    await eventually(() => expect(window.isFocused()).toBe(true));
    // Turns the whole page into a title bar, so any point in the window can be dragged.
    await inPage(window, `document.documentElement.style.setProperty('-webkit-app-region', 'drag')`);
    // The pointer is pressed at (250, 250) and ends at (300, 280). So the window moves by 50 and
    // 30 pixels, from (100, 120) to (150, 150).
    run('xdotool', 'mousemove', '250', '250', 'mousedown', '1', 'mousemove', '270', '260');
    run('xdotool', 'mousemove', '300', '280');
    await eventually(() => expect(window.getBounds()).toMatchObject({ x: 150, y: 150, width: 400 }));
    // The button is still held down from the drag and has to be released first. Then two clicks,
    // 50 milliseconds apart, count as a double click.
    run('xdotool', 'mouseup', '1', 'click', '--repeat', '2', '--delay', '50', '1');
    await eventually(() => expect(window.isMaximized()).toBe(true));
  });

  it('a click on the title bar leaves the keyboard focus in the text', async () => {
    const window = await open();
    window.show();
    await eventually(() => expect(window.isFocused()).toBe(true));
    await inPage(
      window,
      `document.body.innerHTML = '<div style="height: 100vh; -webkit-app-region: drag"></div><input>';
      document.querySelector('input').focus()`,
    );
    // This point is at (150, 130) inside the window, so the click lands on the draggable area and
    // not on the text field.
    run('xdotool', 'mousemove', '250', '250', 'click', '1');
    // The letter reaches the field only if both the window and the field still have the focus.
    run('xdotool', 'type', 'a');
    await eventually(async () => expect(await inPage(window, 'document.querySelector("input").value')).toBe('a'));
  });

  // Each case clicks at another position. At the same position, Chromium could count the second double click as a
  // continuation of the first.
  it.each([
    ['200', { maximizable: false }],
    ['300', { resizable: false }],
  ])('double-clicking the title bar at x = %s does not maximise a window with the options %j', async (x, fixed) => {
    const window = await open(fixed);
    window.show();
    await eventually(() => expect(window.isFocused()).toBe(true));
    await inPage(window, `document.documentElement.style.setProperty('-webkit-app-region', 'drag')`);
    const clicked = new Promise((resolve) => window.webContents.once('title-bar-double-clicked', resolve));
    run('xdotool', 'mousemove', x, '250', 'click', '--repeat', '2', '--delay', '50', '1');
    // Waits until the double click has been recognised. Otherwise the next check could pass merely
    // because the clicks had not arrived yet.
    await clicked;
    expect(window.isMaximized()).toBe(false);
  });

  it('a minimised page keeps running, although it does not have the focus', async () => {
    const window = await open();
    window.show();
    // Waits for the focus first, so that the check below shows a real loss of focus and not a page
    // that never had it.
    await eventually(async () => expect(await inPage(window, 'document.hasFocus()')).toBe(true));
    window.minimize();
    await eventually(() => expect(window.isMinimized()).toBe(true));
    // Chromium draws no frames for a suspended page. So after ten frames, the page is certainly still running.
    await inPage(
      window,
      `(async () => { for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame) })()`,
    );
    const seen = () => inPage(window, '[document.hasFocus(), document.visibilityState]');
    await eventually(async () => expect(await seen()).toEqual([false, 'visible']));
    // With `manual`, the browser doesn't blink the text cursor, which would otherwise cause
    // redraws in a page that nobody sees.
    expect(await inPage(window, 'getComputedStyle(document.body).caretAnimation')).toBe('manual');
    window.restore();
    await eventually(async () => expect(await inPage(window, 'document.hasFocus()')).toBe(true));
  });

  it('a page loses the focus when its window is hidden, and gets it back when the window is shown', async () => {
    const window = await open();
    window.show();
    await eventually(async () => expect(await inPage(window, 'document.hasFocus()')).toBe(true));
    // `heard` is assigned without a declaration, so it is global and later scripts can read it.
    // The listeners are added after the page has got the focus, so the first entry has to be
    // `blur`.
    await inPage(
      window,
      `heard = []; for (const type of ['blur', 'focus']) addEventListener(type, () => heard.push(type)); 0`,
    );
    window.hide();
    await eventually(async () =>
      expect(await inPage(window, '[document.hasFocus(), ...heard]')).toEqual([false, 'blur']),
    );
    // Only the last event counts from here on, so further changes of focus while the window
    // appears don't matter.
    window.show();
    await eventually(async () =>
      expect(await inPage(window, '[document.hasFocus(), heard.at(-1)]')).toEqual([true, 'focus']),
    );
  });

  it('after a minimised window is hidden, its page is still treated as hidden, although `restore` is emitted', async () => {
    const window = await open();
    window.show();
    await eventually(async () => expect(await inPage(window, 'document.hasFocus()')).toBe(true));
    const minimized = once(window, 'minimize');
    window.minimize();
    await minimized;
    const restored = once(window, 'restore');
    window.hide();
    await restored;
    // The page handles requests in order. So after this one, it has also handled those that the host has sent because
    // of `restore`.
    await inPage(window, '0');
    // As in the test of the minimised page, this style shows that the page is not treated as one
    // that the user can see.
    expect(await inPage(window, 'getComputedStyle(document.body).caretAnimation')).toBe('manual');
  });

  it('when the user clicks the close button, the host can keep the window open, and the page keeps its state', async () => {
    const window = await open({ frame: true });
    window.show();
    await eventually(() => expect(window.isFocused()).toBe(true));
    // Stands for text that the user would lose if the page were unloaded before the host is asked.
    await inPage(window, 'window.written = "not yet sent"; 0');
    let asked = 0;
    const refuse = (event: { preventDefault(): void }) => {
      asked++;
      event.preventDefault();
    };
    window.on('close', refuse);
    // Asks the window manager to close the window politely, as its close button does, instead of
    // ending the program.
    run('wmctrl', '-i', '-c', nativeId(window));
    await eventually(() => expect(asked).toBe(1));
    expect(await inPage(window, 'written')).toBe('not yet sent');
    // `off` needs the same function that was given to `on`, which is why it has a name.
    window.off('close', refuse);
    run('wmctrl', '-i', '-c', nativeId(window));
    await eventually(() => expect(window.isDestroyed()).toBe(true));
  });

  it('when the user clicks the close button while the page reloads, the host can keep the window open', async () => {
    // While this is true, responses are complete, so `loadURL` can finish. Afterwards they stay
    // open, so the reload gets a new document that never finishes loading.
    let isWhole = true;
    const server = createServer((_request, response) => {
      response.setHeader('content-type', 'text/html').write(`<p>Hello${' '.repeat(5000)}`);
      if (isWhole) response.end();
    });
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    const window = await open({ frame: true });
    await window.loadURL(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
    window.show();
    await eventually(() => expect(window.isFocused()).toBe(true));
    isWhole = false;
    await inPage(window, 'window.isOld = true');
    window.reload();
    // The marker is gone, so the new document is in place, while its response is still open.
    await eventually(async () => expect(await inPage(window, 'typeof isOld')).toBe('undefined'));
    const refuse = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
    window.on('close', refuse);
    run('wmctrl', '-i', '-c', nativeId(window));
    // Checks both values together: the host was asked exactly once, and the window is still there.
    await eventually(() => expect([refuse.mock.calls.length, window.isDestroyed()]).toEqual([1, false]));
    window.off('close', refuse);
    // Ends the unfinished response, because `close` on its own would wait for that connection.
    server.closeAllConnections();
    server.close();
  });

  // On a busy machine, Chromium sometimes sends no frame at all, so the test is repeated.
  const untilFramesArrive = { retry: 1, timeout: 40_000 };
  it('even a hidden page can record a screen or window by its ID, at full size', untilFramesArrive, async () => {
    const shown = await open();
    // The colour keeps changing slightly. Chromium sends only one frame of an unchanged window, and can lose it on a
    // busy machine.
    await inPage(
      shown,
      `document.body.replaceChildren();
      let blue = 250;
      setInterval(() => (document.documentElement.style.background = \`rgb(0, 0, \${(blue ^= 1)})\`), 50); 0`,
    );
    shown.show();
    // This window is never shown. It does the recording, so the test also covers a page that the
    // user can't see.
    const hidden = await open();
    await eventually(() => expect(run('xprop', '-id', nativeId(shown), 'WM_STATE')).toContain('Normal'));
    // Builds a script that records one source, draws a frame and returns its size and whether the
    // middle pixel is blue. The limit of 4000 is above both sources, so neither is scaled down.
    // The page's blue alternates between 250 and 251, and both pass the test for more than 235.
    const look = (id: string) => `(async () => {
      const mandatory = { chromeMediaSource: 'desktop', chromeMediaSourceId: '${id}', maxWidth: 4000, maxHeight: 4000 };
      const stream = await navigator.mediaDevices.getUserMedia({ audio: false, video: { mandatory } });
      const video = Object.assign(document.createElement('video'), { srcObject: stream, muted: true });
      await video.play();
      const { videoWidth: width, videoHeight: height } = video;
      const canvas = new OffscreenCanvas(width, height).getContext('2d');
      canvas.drawImage(video, 0, 0);
      const [red, , blue] = canvas.getImageData(width / 2, height / 2, 1, 1).data;
      for (const track of stream.getTracks()) track.stop();
      return [width, height, red < 20 && blue > 235];
    })()`;
    expect(await inPage(hidden, look(shown.getMediaSourceId()))).toEqual([400, 300, true]);
    // The middle of the screen is (500, 350). The blue window starts at x = 100 and is 400 wide,
    // so its last column is 499, and the pixel just beside it isn't blue.
    expect(await inPage(hidden, look('screen:1:0'))).toEqual([1000, 700, false]);
    // After the recordings, the window must have its own title.
    await eventually(() => expect(run('xdotool', 'getwindowname', nativeId(shown))).toBe('First page'));
    // Has to be read while the window still exists.
    const closed = shown.getMediaSourceId();
    shown.destroy();
    await expect(inPage(hidden, look(closed))).rejects.toThrow('closed');
  });

  it('a page can share the screen only if the host allows it, and a page from the internet never can', async () => {
    // Returns the number of tracks if sharing is allowed, and otherwise the name of the error. So
    // 1 means success. The tracks are stopped at once, so nothing goes on recording.
    const ask = `navigator.mediaDevices.getDisplayMedia({ video: true }).then(
      (stream) => stream.getTracks().map((track) => track.stop()).length,
      ({ name }) => name,
    )`;
    const own = await open();
    // No handler is set yet, so the session grants no streams.
    expect(await inPage(own, ask)).toBe('NotAllowedError');
    const grant = vi.fn((_request: object, callback: (streams: object) => void) =>
      callback({ video: { id: 'screen:1:0' } }),
    );
    own.webContents.session.setDisplayMediaRequestHandler(grant);
    expect(await inPage(own, ask)).toBe(1);
    const server = createServer((_request, response) =>
      response.setHeader('content-type', 'text/html').end('<p>Hello'),
    );
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
    // In a frame, the page can call Chromium's own `getDisplayMedia` instead of the bridge's. Both must refuse this
    // page.
    const askInFrame = `(() => {
      const frame = document.body.appendChild(document.createElement('iframe'));
      const { navigator } = frame.contentWindow;
      return ${ask};
    })()`;
    // This partition has a session of its own, so the handler set above doesn't apply to it.
    const outside = new BrowserWindow({ webPreferences: { partition: 'sign-in' } });
    await outside.loadURL(address);
    expect([await inPage(outside, ask), await inPage(outside, askInFrame)]).toEqual([
      'NotAllowedError',
      'NotAllowedError',
    ]);
    // The only call came from the app's own page. The refusals were decided without asking this
    // handler.
    expect(grant).toHaveBeenCalledTimes(1);
    // The default session outlives the window, so the handler would otherwise still be there for
    // later tests.
    own.webContents.session.setDisplayMediaRequestHandler(null);
    server.close();
  });

  it('a page can record one of several displays without asking the user', async () => {
    const window = await open();
    // Adds a display on the right-hand side. Chromium lists it first, but `getAllDisplays` lists it last.
    run('xrandr', '--setmonitor', 'RIGHT', '600/100x700/100+400+0', 'none');
    // Serves as a template, so the two invented displays have all the other fields of a real one.
    const [whole] = screen.getAllDisplays() as [DisplayInfo];
    const displayAt = (id: number, x: number, width: number) => ({
      ...whole,
      id,
      bounds: { x, y: 0, width, height: 700 },
    });
    // The left display covers x from 0 to 399, and the right one from 400 to 999. The fixed IDs 2
    // and 3 can then be used in the source IDs below.
    const displays = vi.spyOn(screen, 'getAllDisplays').mockReturnValue([displayAt(2, 0, 400), displayAt(3, 400, 600)]);
    // Reaches from x = 300 to 500, so each display shows 100 pixels of it.
    const other = await open({ x: 300, y: 100, width: 200, height: 200 });
    const paint = (colour: string) =>
      inPage(other, `document.body.replaceChildren(); document.documentElement.style.background = '${colour}'; 0`);
    await paint('rgb(0, 0, 255)');
    other.show();
    // Keeps the video on `self`, so that `look` can read the running stream again later. The next
    // call replaces it, so the old track has to be stopped before that.
    const watch = (id: string) => {
      const mandatory = { chromeMediaSource: 'desktop', chromeMediaSourceId: id, maxWidth: 4000, maxHeight: 4000 };
      return inPage(
        window,
        `(async () => {
          const stream = await navigator.mediaDevices.getUserMedia({ video: { mandatory: ${JSON.stringify(mandatory)} } });
          self.video = Object.assign(document.createElement('video'), { srcObject: stream, muted: true });
          await video.play();
        })()`,
      );
    };
    // Reads the pixel at x and 200, counted from the corner of the recorded display. On the right
    // display, x = 50 is 450 on the screen, and on the left one, 350 stays 350. Both are inside
    // the coloured window.
    const look = (x: number) => `(() => {
      const { videoWidth: width, videoHeight: height } = video;
      const canvas = new OffscreenCanvas(width, height).getContext('2d');
      canvas.drawImage(video, 0, 0);
      const [red, , blue] = canvas.getImageData(${x}, 200, 1, 1).data;
      return [width, height, red > 235, blue > 235];
    })()`;
    // Counts the windows that have exactly the size of the left display. `match` returns null if
    // there are none, hence the 0.
    const mirrors = () => run('xwininfo', '-root', '-tree').match(/400x700\+0\+0/g)?.length ?? 0;

    await watch('screen:3:0');
    // The size and the colour both tell the displays apart: the left one is 400 wide and has no
    // coloured window at x = 50.
    await eventually(async () => expect(await inPage(window, look(50))).toEqual([600, 700, false, true]));
    await eventually(() => expect(mirrors()).toBe(0));
    await inPage(window, 'video.srcObject.getTracks()[0].stop()');
    await watch('screen:2:0');
    await eventually(async () => expect(await inPage(window, look(350))).toEqual([400, 700, false, true]));
    // A new colour shows that the recording follows the screen and doesn't just repeat its first
    // frame.
    await paint('rgb(255, 0, 0)');
    await eventually(async () => expect(await inPage(window, look(350))).toEqual([400, 700, true, false]));
    // Recording the left display takes one such window, unlike the right one. It has to disappear
    // when the track stops.
    await eventually(() => expect(mirrors()).toBe(1));
    await inPage(window, 'video.srcObject.getTracks()[0].stop()');
    await eventually(() => expect(mirrors()).toBe(0));
    // The spy and the extra monitor affect the whole display, so both are removed for the tests
    // that follow.
    displays.mockRestore();
    run('xrandr', '--delmonitor', 'RIGHT');
  });

  it("Chromium's notice about screen sharing is hidden, and doesn't keep the keyboard focus", async () => {
    const window = await open();
    window.show();
    await eventually(() => expect(window.isFocused()).toBe(true));
    const other = await open({ x: 600 });
    other.show();
    await eventually(() => expect(other.isFocused()).toBe(true));
    const mandatory = { chromeMediaSource: 'desktop', chromeMediaSourceId: 'screen:1:0' };
    const stream = `navigator.mediaDevices.getUserMedia({ video: { mandatory: ${JSON.stringify(mandatory)} } })`;
    // Keeps the stream, so that sharing and its notice continue. The callback returns nothing,
    // because a stream can't be passed out of the page.
    await inPage(window, `${stream}.then((stream) => { self.stream = stream; })`);
    await eventually(() => {
      // Finds the notice by its title, which starts with the address of the page that is sharing.
      const [notice = ''] = /0x\w+(?= "file:\/\/\/)/.exec(run('xwininfo', '-root', '-tree')) ?? [];
      // An area of 0x0 means that no pixel of the notice can be seen or clicked, although the
      // window exists.
      expect(run('xwininfo', '-shape', '-id', notice)).toContain('Window shape extents:  0x0');
      // The notice has taken the focus from the other window, which is the state that the next
      // step has to get out of.
      expect(other.isFocused()).toBe(false);
    });
    run('wmctrl', '-i', '-a', nativeId(window));
    await eventually(async () => expect(await inPage(window, 'document.hasFocus()')).toBe(true));
  });
}, ['wmctrl', 'xrandr']);
