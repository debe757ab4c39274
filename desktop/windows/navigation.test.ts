/*
 * Loads pages from a local server and from files, and checks what the host learns about navigation
 * and what it can change or prevent. The server uses the requested path as the title, so
 * `document.title` tells which response a page shows. It also records each request in `asked`,
 * which lasts across the tests. `inPage` runs a script in the page and returns its value; scripts
 * that are run only for their effect often end with `0`, so that the result is a plain number.
 */
import { existsSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { app } from '../app/app';
import { BrowserWindow } from './BrowserWindow';
import { fixture, inPage, openPage, pageOf, setUpTestWindows } from './fixtures/testWindows';
import { session } from './session';

setUpTestWindows();

let server: Server;
let origin = '';
const asked: string[] = [];
beforeAll(async () => {
  server = createServer((request, response) => {
    asked.push(`${request.method} ${request.url}`);
    if (request.url === '/moved') response.writeHead(302, { Location: '/there' });
    if (request.url === '/outside') response.writeHead(302, { Location: 'ours://callback/?code=1' });
    if (request.url === '/file') response.setHeader('Content-Disposition', 'attachment; filename="a.txt"');
    // This server doesn't allow requests from other origins. If such a request succeeds, the host has changed the
    // server's response.
    if (request.method === 'OPTIONS') response.statusCode = 404;
    // Paths without a rule of their own get status 200 and a small page: `/ok` has the title
    // "/ok".
    response.end(`<title>${request.url}</title>`);
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose a free port. The number is known only once the server is
  // listening, so `origin` is built after that.
  await new Promise((resolve) => server.once('listening', resolve));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  server.close();
  // `close` only stops the server from accepting new connections, so those that are still open are
  // ended here.
  server.closeAllConnections();
});

it("when a page can't be loaded, the host gets an event, and the promise of the load is rejected", async () => {
  const window = new BrowserWindow();
  const failed = vi.fn();
  window.webContents.on('did-fail-load', (_event, code, description, url, isMainFrame) =>
    failed(code, description, url, isMainFrame),
  );
  // Chromium refuses port 1 by itself, so this load fails without any server.
  await expect(window.loadURL('http://127.0.0.1:1/')).rejects.toMatchObject({ code: 'ERR_UNSAFE_PORT' });
  await expect(window.loadFile(fixture('missing.html'))).rejects.toThrow(/^ERR_FILE_NOT_FOUND \(-6\) loading 'file:/);
  await expect(window.loadURL('no address')).rejects.toThrow('ERR_INVALID_URL (-300)');
  // Comparing the whole list of calls also checks that each failed load is reported exactly once,
  // and in order.
  expect(failed.mock.calls).toEqual([
    [-312, 'ERR_UNSAFE_PORT', 'http://127.0.0.1:1/', true],
    [-6, 'ERR_FILE_NOT_FOUND', expect.stringContaining('missing.html'), true],
    [-300, 'ERR_INVALID_URL', 'no address', true],
  ]);
  // After three failures, the same window must still be able to load a page and report its
  // address.
  await window.loadURL(`${origin}/ok`);
  expect([window.webContents.getURL(), await inPage(window, 'document.title')]).toEqual([`${origin}/ok`, '/ok']);
});

it('the page shows the address that the host has loaded last, even if another load was still running', async () => {
  const window = new BrowserWindow();
  // The new load starts inside the listener for the failure of the first one. `resolve` receives
  // the promise of the new load, so `retried` settles only when that load has finished.
  const retried = new Promise((resolve) => {
    window.webContents.once('did-fail-load', () => resolve(window.loadURL(`${origin}/again`)));
  });
  window.loadURL('http://127.0.0.1:1/');
  await retried;
  expect(await inPage(window, 'document.title')).toBe('/again');
  // Pauses of 0, 4, 8, 12 and 16 milliseconds let the second load interrupt the first at different
  // stages.
  for (let pause = 0; pause < 20; pause += 4) {
    const first = window.loadURL(`${origin}/first${pause}`);
    await new Promise((resolve) => setTimeout(resolve, pause));
    const second = window.loadURL(`${origin}/second${pause}`);
    // The first load may finish or be interrupted, depending on the pause, so both outcomes are
    // accepted. The second load must succeed.
    await Promise.allSettled([first]);
    await second;
    expect(await inPage(window, 'document.title')).toBe(`/second${pause}`);
  }
});

it('the host can prevent redirects and navigation by the page, but is not asked when it loads a page itself', async () => {
  const window = await openPage();
  const wanted: string[] = [];
  // This listener and the next one prevent whatever they are told about, so the window should keep
  // its first page during the whole test.
  window.webContents.on('will-navigate', (event, url) => {
    wanted.push(url);
    event.preventDefault();
  });
  window.webContents.on('will-redirect', (event, url) => {
    wanted.push(`redirect ${url}`);
    event.preventDefault();
  });
  // The expected address includes `#part`, so the host must get the fragment too.
  await inPage(window, `location.href = '${origin}/page#part'; 0`);
  await vi.waitFor(() => expect(wanted).toEqual([`${origin}/page#part`]));
  // This link is clicked without ever being added to the document. The next one is added first.
  await inPage(window, `Object.assign(document.createElement('a'), { href: 'mailto:a@b.c' }).click(); 0`);
  await inPage(
    window,
    `document.body.append(Object.assign(document.createElement('a'), { id: 'mail', href: 'mailto:a@b.c' })); mail.click()`,
  );
  await inPage(window, `location.href = 'meet:42'; 0`);
  // `wanted` grows during the test, so only its end is compared.
  await vi.waitFor(() => expect(wanted.slice(-2)).toEqual(['mailto:a@b.c', 'meet:42']));
  await inPage(window, `location.href = URL.createObjectURL(new Blob(['x'], { type: 'text/html' })); 0`);
  await inPage(window, `location.href = 'about:blank'; 0`);
  // This page was loaded from a file, so the address "/users/5" leads to a file too, and not to a website.
  await inPage(window, `location.href = '/users/5'; 0`);
  await vi.waitFor(() =>
    expect(wanted.slice(-3)).toEqual([expect.stringMatching(/^blob:/), 'about:blank', 'file:///users/5']),
  );
  // None of the attempts has replaced the page, which still comes from a file.
  expect(await inPage(window, 'location.protocol')).toBe('file:');
  // The host starts this load itself, but the server's redirect is still reported. Preventing it
  // ends the load, so the promise is rejected.
  await expect(window.loadURL(`${origin}/moved`)).rejects.toThrow('ERR_ABORTED');
  expect(wanted.at(-1)).toBe(`redirect ${origin}/there`);
  // The same holds for a redirect that leaves HTTP for another scheme.
  await expect(window.loadURL(`${origin}/outside`)).rejects.toThrow('ERR_ABORTED');
  expect(wanted.at(-1)).toBe('redirect ours://callback/?code=1');
});

it("the user can't go back to the empty page that a new window shows first", async () => {
  const window = new BrowserWindow();
  await window.loadURL(`${origin}/first`);
  // An entry for the empty page would make the length 2.
  await vi.waitFor(async () => expect(await inPage(window, 'history.length')).toBe(1));
});

it('when a page wants to open a window, the host gets the address and no window opens', async () => {
  const window = await openPage();
  const urls: string[] = [];
  window.webContents.setWindowOpenHandler(({ url }) => urls.push(url));
  // `window.open` returns null if no window was opened, which is what the page must see here.
  expect(await inPage(window, `window.open('${origin}/no') === null`)).toBe(true);
  await inPage(window, 'outside.click()');
  // A link in an editable text doesn't open. Reading `offsetTop` makes the text editable at once instead of a frame later.
  await inPage(window, 'document.body.contentEditable = "true"; outside.offsetTop; outside.click()');
  const form = `<form action="${origin}/form" target="_blank"></form>`;
  await inPage(window, `document.body.insertAdjacentHTML('beforeend', '${form}'); document.forms[0].submit()`);
  // Four attempts lead to three addresses, because the click in the editable text adds none. The
  // form has no fields, so its address ends with a bare question mark.
  await vi.waitFor(() => expect(urls).toEqual([`${origin}/no`, 'https://outside.invalid/x', `${origin}/form?`]));
  expect(BrowserWindow.getAllWindows()).toHaveLength(1);
});

it('the host can change the headers of a local file, and accept a preflight request that the server refuses', async () => {
  const { webRequest } = session.defaultSession;
  webRequest.onHeadersReceived((details, callback) => {
    const responseHeaders = { ...details.responseHeaders };
    // The policy for the local page allows scripts from files only, which rules out inline scripts
    // and `eval`. Responses of the server get a header that lets pages from files read them.
    if (details.url.startsWith('file:')) {
      responseHeaders['Content-Security-Policy'] = ["script-src 'self'; connect-src 'self' http:"];
    } else responseHeaders['Access-Control-Allow-Origin'] = ['file://'];
    // Other requests keep their status. A preflight request succeeds only with a successful
    // status, so the server's 404 is replaced by 204.
    if (details.method !== 'OPTIONS') return callback({ responseHeaders });
    responseHeaders['Access-Control-Allow-Headers'] = ['x-mine'];
    callback({ responseHeaders, statusLine: 'HTTP/1.1 204 No Content' });
  });
  asked.length = 0;
  const window = await openPage();
  const attempts = `(async () => {
    const inline = document.createElement('script');
    inline.textContent = 'window.inlineRan = true';
    document.body.append(inline);
    const status = await fetch('${origin}/data', { headers: { 'x-mine': '1' } }).then((response) => response.status);
    return [window.inlineRan, status];
  })()`;
  // The inline script has set nothing because the policy blocked it. The request got through,
  // although it has a header of its own.
  expect(await inPage(window, attempts)).toEqual([undefined, 200]);
  expect(await inPage(window, 'evalInPage()')).toBe('EvalError');
  // The preflight request did reach the server, which answered 404. So the browser sent the GET
  // only because the host had changed that answer.
  expect(asked.filter((line) => line.includes('data'))).toEqual(['OPTIONS /data', 'GET /data']);
  // The default session outlives this test, and its listener would change the headers of later
  // pages too.
  webRequest.onHeadersReceived(null);
});

it("pages can read only the app's files, and other files that the host allows", async () => {
  const window = await openPage();
  // Returns true if the file could be read and isn't empty, and "refused" if the request failed.
  const read = (path: string) =>
    inPage(
      window,
      `fetch('${path}').then((response) => response.text()).then((text) => text.length > 0, () => 'refused')`,
    );
  expect([await read('page.js'), await read('file:///etc/hostname')]).toEqual([true, 'refused']);
  // Allows this single path. Its neighbour `/etc/hosts` must still be refused.
  session.defaultSession.fileAccess.allowFile('/etc/hostname');
  expect([await read('file:///etc/hostname'), await read('file:///etc/hosts')]).toEqual([true, 'refused']);
});

it('a page can be reloaded after its process has crashed', async () => {
  const window = await openPage();
  // The listener is added before the crash, so the event can't be missed.
  const gone = new Promise((resolve) =>
    window.webContents.once('render-process-gone', (_event, details) => resolve(details)),
  );
  (await pageOf(window)).tell('Page.crash');
  expect(await gone).toMatchObject({ reason: 'crashed' });
  const loaded = new Promise((resolve) => window.webContents.once('did-finish-load', resolve));
  window.reload();
  await loaded;
  // A loaded document isn't enough: the functions that the page gets from the host must be back as
  // well.
  expect(await inPage(window, 'typeof api.invoke')).toBe('function');
});

it('when a page starts a download, the host chooses where the file is saved', async () => {
  const window = await openPage();
  const path = join(app.getPath('userData'), 'saved', 'b.txt');
  const done = new Promise((resolve) => {
    session.defaultSession.once('will-download', (_event, item, contents) => {
      item.setSavePath(path);
      // The file is looked up as soon as "done" arrives, so it must be in place by then. The test
      // doesn't create the folder `saved` itself.
      item.once('done', (_done: object, state: string) =>
        resolve([item.getFilename(), state, existsSync(path), contents === window.webContents]),
      );
    });
  });
  await inPage(window, `location.href = '${origin}/file'; 0`);
  // The name "a.txt" comes from the server's header, although the host saves the file as "b.txt".
  expect(await done).toEqual(['a.txt', 'completed', true, true]);
});
