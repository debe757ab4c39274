/*
 * Opens real windows with a fixture page and checks the bridge between page and host from both
 * ends. `inPage` runs script text in the page and hands back its result, `inBridge` does the same
 * on the bridge's side, and the host is observed through `ipcMain` handlers and `webContents`
 * events. Scripts that end in `; 0` do so to give back a plain number instead of the value of the
 * statement before it. Where delivery takes time and no answer comes back, the tests poll with
 * `vi.waitFor`.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it, vi } from 'vitest';
import { fixture, inBridge, inPage, openPage, pageOf, pickFile, setUpTestWindows } from './fixtures/testWindows';
import { ipcMain } from './ipcMain';
import { session } from './session';

setUpTestWindows();

it('before the page’s own scripts run, the bridge exposes a frozen API and nothing else', async () => {
  const window = await openPage();
  expect(await inPage(window, 'seenAtStart')).toEqual({ api: 'object', require: 'undefined', binding: 'undefined' });
  // `nested.secret` arrives with `shown` alone. The script below also asks for `hidden` and must
  // get `undefined`.
  expect(await inPage(window, 'api.nested')).toEqual({ list: [1, 2], secret: { shown: 1 } });
  // What counts is the state after the three attempts, so an assignment may either throw or have
  // no effect. If `window.api = 1` succeeded, reading `api.nested.list` in the last line would
  // throw and the test would fail.
  const attack = `(() => {
    const tried = [];
    for (const attempt of [() => { api.invoke = null }, () => { api.nested.list.push(3) }, () => { window.api = 1 }]) {
      try { 'use strict'; attempt() } catch (error) { tried.push(error.name) }
    }
    return [typeof api.invoke, api.nested.list.length, typeof api.nested.secret.hidden, Object.keys(window).filter((name) => /desktop|ipc|codec/i.test(name))];
  })()`;
  expect(await inPage(window, attack)).toEqual(['function', 2, 'undefined', []]);
});

it('the page and the bridge can exchange values, functions, promises and errors', async () => {
  const window = await openPage();
  // `call === own` shows that a page function comes back from the bridge as the same function and
  // not as a new wrapper around it.
  const values = await inPage(
    window,
    `(async () => {
      const own = () => 'own';
      const { call, later } = api.same({ call: own, later: Promise.resolve([1]) });
      let thrown;
      try { api.fail() } catch (error) { thrown = error.name + ': ' + error.message }
      return [call === own, await later, thrown, api.same(new Date(7)), api.same(undefined)];
    })()`,
  );
  expect(values).toEqual([true, [1], 'TypeError: as asked', new Date(7), undefined]);
});

it('a page that intercepts the events between page and bridge can still use only the exposed API', async () => {
  const window = await openPage();
  // `api.same(1)` is called so that an event passes through the replaced `dispatchEvent`, which
  // remembers the first node it sees. The script then uses the original function to send forged
  // `run` and `call` events to that node. They try to write through `__proto__` and to reach
  // `constructor` as if it were an exposed function.
  const attack = `(() => {
    const dispatch = EventTarget.prototype.dispatchEvent;
    let node;
    EventTarget.prototype.dispatchEvent = function (event) { node ??= this; return dispatch.call(this, event) };
    api.same(1);
    const say = (type, detail) => dispatch.call(node, new CustomEvent('bridge:' + type, { detail }));
    const value = { links: [[['__proto__', 'polluted'], 'function', 1]], value: {} };
    say('run', [1, value]);
    say('call', ['constructor', { value: ['return ipcRenderer'] }]);
    return api.same({}).polluted === undefined && api.sendSync('polluted') === undefined;
  })()`;
  expect(await inPage(window, attack)).toBe(true);
  // The page and the bridge have separate built-in objects, so the prototype must be checked on
  // the bridge's side too.
  expect(await inBridge(window, 'typeof {}.polluted')).toBe('undefined');
});

it('the host gets the messages that a page sends with `invoke`, `send` and `sendSync`, together with their sender', async () => {
  const window = await openPage();
  const senders: unknown[] = [];
  // Stores the results of the comparisons instead of the event's objects, so that one `toEqual` at
  // the end can check all senders. `parent` is null for the main frame of a window.
  const note = (event: { sender: unknown; senderFrame: { url: string; parent: unknown } }) => {
    const { url, parent } = event.senderFrame;
    senders.push([event.sender === window.webContents, url.endsWith('/page.html'), parent]);
  };
  ipcMain.handle('sum', (event: never, ...numbers: number[]) => {
    note(event);
    return numbers.reduce((sum, number) => sum + number, 0);
  });
  ipcMain.handle('broken', () => {
    throw new RangeError('no');
  });
  // `sendSync` has no promise. The page gets what the listener assigns to `event.returnValue`.
  ipcMain.on('now', (event, value) => {
    note(event);
    event.returnValue = [value, undefined];
  });
  const heard = vi.fn();
  ipcMain.once('word', (event, ...values) => {
    note(event);
    heard(...values);
  });

  expect(await inPage(window, 'api.invoke("sum", 1, 2, 3)')).toBe(6);
  // Each rejection is turned into its message, so `Promise.all` resolves with both texts instead
  // of failing at the first one.
  const failures = 'Promise.all(["broken", "nobody"].map((name) => api.invoke(name).catch((error) => error.message)))';
  expect(await inPage(window, failures)).toEqual([
    "Error invoking remote method 'broken': RangeError: no",
    "Error invoking remote method 'nobody': Error: No handler registered for 'nobody'",
  ]);
  expect(await inPage(window, 'api.sendSync("now", new Uint8Array([7]))')).toEqual([new Uint8Array([7]), undefined]);
  await inPage(window, 'api.send("word", { a: undefined }, new Map([[1, 2]]))');
  // `send` gives no answer to wait for, so the call is polled. The listener runs `note` before
  // `heard`, so `senders` is complete once this passes.
  await vi.waitFor(() => expect(heard).toHaveBeenCalledWith({ a: undefined }, new Map([[1, 2]])));
  // The three entries come from `sum`, `now` and `word`. `broken` throws without calling `note`,
  // and `nobody` has no handler.
  expect(senders).toEqual(Array(3).fill([true, true, null]));
});

it('long and short messages between page and host arrive complete and in order', async () => {
  const window = await openPage();
  await inPage(window, 'window.got = []; api.on("news", (value) => got.push(value.length)); 0');
  // A long message between two short ones shows whether the last short one overtakes it. Each `ö`
  // takes two bytes in UTF-8, so the long text has 2,400,000 bytes but must still arrive with a
  // length of 1,200,000.
  const sizes = [1, 1_200_000, 2];
  for (const size of sizes) window.webContents.send('news', 'ö'.repeat(size));
  await vi.waitFor(async () => expect(await inPage(window, 'got')).toEqual(sizes));

  const lengths: number[] = [];
  ipcMain.on('pile', (_event, bytes: Uint8Array) => lengths.push(bytes.length));
  ipcMain.handle('turn', (_event: never, { bytes }: { bytes: Uint16Array }) => bytes.toReversed());
  const turned = `(async () => {
    for (const size of [3, 40_000_000, 4]) api.send('pile', new Uint8Array(size));
    const bytes = await api.invoke('turn', { bytes: Uint16Array.from({ length: 100_000 }, (_, place) => place) });
    return [bytes.constructor.name, bytes.length, bytes[0], bytes[99_998]];
  })()`;
  // A `Uint16Array` keeps numbers modulo 65,536. The last element, 99,999, is therefore stored as
  // 99,999 - 65,536 = 34,463 and comes first after the reversal. Place 99,998 of the result is
  // place 1 of the original, which holds 1.
  expect(await inPage(window, turned)).toEqual(['Uint16Array', 100_000, 34_463, 1]);
  // Nothing is polled here. The three `pile` messages were sent before `turn`, so they must have
  // arrived by the time `turn` is answered.
  expect(lengths).toEqual([3, 40_000_000, 4]);
  // After a reload, the page has a new connection for long messages, which must work too.
  window.webContents.send('news', 'x'.repeat(1_000_000));
  window.reload();
  await new Promise((resolve) => window.webContents.once('did-finish-load', resolve));
  expect(await inPage(window, turned)).toEqual(['Uint16Array', 100_000, 34_463, 1]);
});

it('long messages reach the host even if the page’s security policy forbids connections', async () => {
  const { webRequest } = session.defaultSession;
  const policy = { 'Content-Security-Policy': ["default-src 'self' 'unsafe-eval'; connect-src 'none'"] };
  webRequest.onHeadersReceived((details, callback) =>
    callback({ responseHeaders: { ...details.responseHeaders, ...policy } }),
  );
  const window = await openPage();
  // The default session is shared, so the listener is removed as soon as this page has loaded with
  // its headers. Otherwise later pages would get the policy too.
  webRequest.onHeadersReceived(null);
  ipcMain.handle('measure', (_event: never, bytes: Uint8Array) => bytes.length);
  expect(await inPage(window, 'api.invoke("measure", new Uint8Array(2_000_000))')).toBe(2_000_000);
  expect(await inPage(window, 'fetch("https://example.com").then(() => "open", () => "closed")')).toBe('closed');
});

it('the page receives messages from the host until it removes its listener', async () => {
  const window = await openPage();
  await inPage(window, 'window.got = []; window.stop = api.on("news", (...values) => got.push(values)); 0');
  window.webContents.send('news', 1, [2]);
  // This reads `got` without polling, so a message must reach the page before a script that the
  // host sends after it. The last check relies on the same order: a message that was still
  // delivered after `stop` would already be counted.
  expect(await inPage(window, 'got')).toEqual([[1, [2]]]);
  // In this test, `stop` returns the bridge script's `ipcRenderer`. The page must get only an empty copy of it, without
  // the methods.
  expect(await inPage(window, 'stop()')).toEqual({});
  window.webContents.send('news', 3);
  expect(await inPage(window, 'got.length')).toBe(1);
});

it("frames, and other websites that the page opens, can't use the bridge", async () => {
  const window = await openPage();
  // The frame loads the same fixture page as the window, so the difference in the result comes
  // from being a frame.
  const inFrame = `new Promise((resolve) => {
    const frame = document.createElement('iframe');
    frame.onload = () => resolve([typeof frame.contentWindow.api, typeof frame.contentWindow.__desktopPost]);
    frame.src = 'page.html?frame';
    document.body.append(frame);
  })`;
  expect(await inPage(window, inFrame)).toEqual(['undefined', 'undefined']);
  const server = createServer((_request, response) => response.setHeader('Content-Type', 'text/html').end('elsewhere'));
  // With port 0, the system picks a free port, which `server.address()` reports below.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  // The listener is added before the navigation starts, so that the event can't be missed.
  const arrived = new Promise((resolve) => window.webContents.once('did-finish-load', resolve));
  await inPage(window, `location.href = "http://127.0.0.1:${(server.address() as AddressInfo).port}/"; 0`);
  await arrived;
  expect(await inPage(window, '[document.body.textContent, typeof api]')).toEqual(['elsewhere', 'undefined']);
  // `close` alone would wait for connections that the browser keeps open.
  server.closeAllConnections();
  server.close();
  // This page has no file of its own either, but here the host loads it and not the page, so it
  // gets the API.
  await window.loadURL('data:text/html,<p>home</p>');
  expect(await inPage(window, 'typeof api')).toBe('object');
});

it('the page gets the path of a file that the user has chosen, even after a crash and a reload', async () => {
  const window = await openPage();
  // Sets the field's type each time, because the reload at the end of the test brings back a fresh
  // page without this change.
  const pick = async () => {
    await inPage(window, 'document.getElementById("field").type = "file"; 0');
    await pickFile(window, '#field', fixture('page.js'));
    // After a page has loaded, it takes a moment until the page can request the paths of files.
    await vi.waitFor(async () => expect(await inPage(window, 'api.pathOf(field.files[0])')).toBe(fixture('page.js')));
  };
  await pick();
  // Files made by a script have no path and give an empty string. The chosen file stands between
  // two of them, which shows that each path stays at the place of its file.
  const files = '[new File(["x"], "made"), field.files[0], new File([], "too")]';
  await vi.waitFor(async () =>
    expect(await inPage(window, `api.pathsOf(${files})`)).toEqual(['', fixture('page.js'), '']),
  );

  const gone = new Promise((resolve) => window.webContents.once('render-process-gone', resolve));
  // `tell` ignores a failed command, which suits a command that ends the page meant to answer it.
  (await pageOf(window)).tell('Page.crash');
  await gone;
  const loaded = new Promise((resolve) => window.webContents.once('did-finish-load', resolve));
  window.reload();
  await loaded;
  await pick();
});

it("messages that arrive while the page waits for a file's path are delivered afterwards, in order", async () => {
  const window = await openPage();
  await inPage(window, 'window.got = []; api.on("news", (value) => got.push(value.length)); 0');
  const sizes = [1, 1_200_000, 2];
  // The page's script is paused while it waits for the path. Sending at this moment makes the
  // messages arrive in the middle of `api.pathOf`.
  (await pageOf(window)).once('Debugger.paused', () => {
    for (const size of sizes) window.webContents.send('news', 'x'.repeat(size));
  });
  // Until the page can request paths there is no pause, so `got` holds only `done` and the next
  // attempt starts with an emptied list. After a pause, `got[1]` must be the first message's
  // length, 1. A message delivered during the wait would stand before `done`.
  await vi.waitFor(async () => {
    await inPage(window, 'got.length = 0; api.pathOf(new File([], "made")); got.push("done")');
    expect(await inPage(window, 'got[1]')).toBe(1);
  });
  await vi.waitFor(async () => expect(await inPage(window, 'got')).toEqual(['done', ...sizes]));
});

it('the host gets an error when a bridge script fails to load', async () => {
  const { BrowserWindow } = await import('./BrowserWindow');
  const told = vi.fn();
  // An HTML page is no valid script and fails at its first character, while `failing.cjs` fails
  // when it asks for a module. Both windows must still finish loading their page.
  for (const name of ['page.html', 'failing.cjs']) {
    const window = new BrowserWindow({ webPreferences: { preload: fixture(name) } });
    // Added before `loadFile`, because the bridge script runs during loading.
    window.webContents.on('preload-error', (_event, path, error) => told(path, error.message));
    await window.loadFile(fixture('page.html'));
  }
  expect(told.mock.calls).toEqual([
    [fixture('page.html'), "Unexpected token '<'"],
    [fixture('failing.cjs'), 'module not found: node:fs'],
  ]);
});
