/*
 * Drives real pages in test windows and compares what the host is told with what the page itself
 * shows. Input goes through the DevTools protocol or the methods of `webContents`, and page state
 * is read with `inPage`. Events arrive some time after their cause, so a test either creates a
 * promise for the event before triggering it, or repeats a check with `vi.waitFor`. The default
 * session is shared by the tests, so its permission handler is removed after use.
 */
import { existsSync } from 'node:fs';
import { expect, it, vi } from 'vitest';
import { app } from '../app/app';
import { BrowserWindow } from './BrowserWindow';
import { browserOf, fixture, inPage, openPage, pageOf, setUpTestWindows } from './fixtures/testWindows';
import { session } from './session';

setUpTestWindows();

const field = (window: BrowserWindow) => inPage(window, 'field.value');
/**
 * The bit for the Control key in the protocol's `modifiers`.
 */
const CONTROL = 2;
const type = async (window: BrowserWindow, key: string, modifiers = 0) => {
  // Works for letters only: "a" gives the code "KeyA" and the key code 65.
  const code = { key, code: `Key${key.toUpperCase()}`, windowsVirtualKeyCode: key.toUpperCase().charCodeAt(0) };
  const page = await pageOf(window);
  page.tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', modifiers, ...code });
  // The "char" event is what inserts text. A shortcut must not type its letter, so it goes without
  // one.
  if (!modifiers) page.tell('Input.dispatchKeyEvent', { type: 'char', text: key });
  page.tell('Input.dispatchKeyEvent', { type: 'keyUp', modifiers, ...code });
};
const rightClick = async (window: BrowserWindow, place: { x: number; y: number }) => {
  const page = await pageOf(window);
  // Chromium needs both the press and the release for a complete click.
  for (const kind of ['mousePressed', 'mouseReleased'] as const) {
    page.tell('Input.dispatchMouseEvent', { type: kind, button: 'right', clickCount: 1, ...place });
  }
};

it('the host gets each key press, and can block shortcuts before the page handles them', async () => {
  const window = await openPage();
  const seen: string[] = [];
  window.webContents.on('before-input-event', (event, input) => {
    if (input.type === 'keyDown') seen.push(`${input.control ? 'Control+' : ''}${input.key}`);
    if (input.control && input.key === 'k') event.preventDefault();
  });
  // The page records only keys that nobody has blocked before its own handler runs.
  await inPage(
    window,
    'field.focus(); window.keys = []; onkeydown = (event) => event.defaultPrevented || keys.push(event.key); 0',
  );
  await type(window, 'a');
  // The page doesn't wait for the host after a plain letter, so the report of the next shortcut could arrive first.
  await vi.waitFor(() => expect(seen).toEqual(['a']));
  await type(window, 'k', CONTROL);
  await type(window, 'j', CONTROL);
  // "j" is sent after "k", so once "j" is there, a missing "k" means that it was blocked and not
  // just late.
  await vi.waitFor(async () => expect(await inPage(window, 'keys')).toEqual(['a', 'j']));
  // The host has seen the blocked shortcut too, while the field contains only the plain letter.
  expect([seen, await field(window)]).toEqual([['a', 'Control+k', 'Control+j'], 'a']);
});

it('blocks the shortcuts of Chromium, but not those for editing, also on a Greek keyboard', async () => {
  const window = await openPage();
  // `dispatchEvent` returns false if a listener has cancelled the event, so true means that the
  // key is let through.
  const passes = (key: string, code: string) =>
    inPage(
      window,
      `field.dispatchEvent(new KeyboardEvent('keydown', { key: '${key}', code: '${code}', ctrlKey: true, bubbles: true, cancelable: true }))`,
    );
  // A Greek keyboard gives "ω" for the V key and "π" for the P key. The result must therefore
  // depend on `code`: pasting passes and printing is blocked.
  expect([await passes('v', 'KeyV'), await passes('ω', 'KeyV'), await passes('π', 'KeyP')]).toEqual([
    true,
    true,
    false,
  ]);
});

it('a menu can run editing commands in the page, such as "Copy"', async () => {
  const window = await openPage();
  const { webContents } = window;
  // Text and editing commands go to the focused element, so the field needs the focus first.
  await inPage(window, 'field.focus(); 0');
  await webContents.insertText('one two');
  webContents.selectAll();
  webContents.copy();
  // The text is still selected, so the first paste replaces "one two" with itself. The second adds
  // it at the cursor, which gives "one twoone two".
  webContents.paste();
  webContents.paste();
  await vi.waitFor(async () => expect(await field(window)).toBe('one twoone two'));
});

it('after a right click in a page, the host is asked to show a context menu', async () => {
  const window = await openPage();
  const asked = new Promise((resolve) => window.webContents.once('context-menu', (_event, params) => resolve(params)));
  const { x, y } = (await inPage(window, 'outside.getBoundingClientRect().toJSON()')) as { x: number; y: number };
  // Rounding up and adding 2 places the click inside the link, not on its edge.
  await rightClick(window, { x: Math.ceil(x) + 2, y: Math.ceil(y) + 2 });
  expect(await asked).toMatchObject({ isEditable: false, selectionText: '', formControlType: 'none' });
});

it('the host gets corrections for a misspelled word, and can replace the word in the page', async () => {
  const window = await openPage();
  const { webContents } = window;
  await inPage(window, 'field.focus(); 0');
  await webContents.insertText('recieve it');
  const asked = new Promise<Electron.ContextMenuParams>((resolve) =>
    webContents.once('context-menu', (_event, params) => resolve(params)),
  );
  const { x, y, height } = (await inPage(window, 'field.getBoundingClientRect().toJSON()')) as DOMRect;
  // Four pixels from the left edge and at half the height, the click lands on the first word,
  // "recieve".
  const place = { x: Math.ceil(x) + 4, y: Math.round(y + height / 2) };
  await rightClick(window, place);
  const { misspelledWord, dictionarySuggestions } = await asked;
  // Only the first suggestion is compared, as the others depend on the dictionary.
  expect([misspelledWord, dictionarySuggestions[0]]).toEqual(['recieve', 'receive']);
  webContents.replaceMisspelling('receive');
  // Only the misspelled word may change, so " it" must remain.
  await vi.waitFor(async () => expect(await field(window)).toBe('receive it'));
});

it('the host can refuse a page’s new title, and can take a screenshot of the page', async () => {
  const window = await openPage({ title: 'Ours', width: 400, height: 300, show: false });
  const titles: string[] = [];
  window.on('page-title-updated', (event, title) => {
    titles.push(title);
    if (title === 'theirs') event.preventDefault();
  });
  await inPage(window, 'document.title = "theirs"; 0');
  await vi.waitFor(() => expect(titles).toEqual(['theirs']));
  // The window no longer has the title "Ours" from its options, and the refused title hasn't
  // replaced the one it had.
  expect(window.getTitle()).toBe('First page');
  // The window was opened with `show: false`, so the screenshot must also work without a visible
  // window.
  const image = await window.capturePage({ x: 0, y: 0, width: 8, height: 4 });
  expect([image.getSize(), [...image.toBitmap().subarray(0, 3)]]).toEqual([
    { width: 8, height: 4 },
    [0x66, 0x44, 0x22],
  ]);
});

it('a window closes, unless the host or the page prevents this', async () => {
  const window = await openPage();
  const closed = vi.fn();
  window.on('closed', closed);
  // Prevents only the first attempt to close. The page refuses the second, and the third succeeds.
  window.once('close', (event) => event.preventDefault());
  window.close();
  await inPage(window, 'onbeforeunload = (event) => event.preventDefault(); 0');
  const prevented = new Promise((resolve) => window.webContents.once('will-prevent-unload', resolve));
  window.close();
  await prevented;
  // After two attempts, the page still runs and the host hasn't been told that the window has
  // closed.
  expect([await inPage(window, 'typeof api'), closed.mock.calls.length]).toEqual(['object', 0]);
  // Here `preventDefault` overrules the page: it cancels the page's refusal, so the window closes.
  window.webContents.once('will-prevent-unload', (event) => event.preventDefault());
  window.close();
  await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce());
  expect([window.isDestroyed(), BrowserWindow.getAllWindows()]).toEqual([true, []]);
});

it('the host decides which permissions a page gets', async () => {
  const kinds = new Set<string>();
  session.defaultSession.setPermissionRequestHandler((_page, permission, callback) => {
    kinds.add(permission);
    // Refuses only the location, so the page should see "denied" for it and "granted" for the
    // camera.
    callback(permission !== 'geolocation');
  });
  const window = await openPage();
  const states = `Promise.all(['geolocation', 'camera'].map(async (name) => (await navigator.permissions.query({ name })).state))`;
  await vi.waitFor(async () => expect(await inPage(window, states)).toEqual(['denied', 'granted']));
  // The page asked about two permissions, but the handler must have been called for these kinds as
  // well. It may have been called for others too.
  expect([...kinds]).toEqual(expect.arrayContaining(['media', 'notifications']));
  session.defaultSession.setPermissionRequestHandler(null);
});

it('new windows can open after the whole browser has crashed', async () => {
  const window = await openPage({ width: 500, height: 350 });
  // The size in the options must be that of the page's own area.
  expect(await inPage(window, '[innerWidth, innerHeight]')).toEqual([500, 350]);
  const told = vi.fn();
  app.once('child-process-gone', (_event, details) => told(details.type));
  const closed = new Promise((resolve) => window.once('closed', () => resolve(undefined)));
  browserOf(window).tell('Browser.crash');
  // The crash takes the window with it. The next page is opened only after the host has noticed
  // this.
  await closed;
  await vi.waitFor(() => expect(told).toHaveBeenCalledWith('Browser'));
  // The old browser is gone, so a working page shows that another one has started.
  expect(await inPage(await openPage(), 'typeof api')).toBe('object');
});

it('each partition has its own cookies and storage, which the host can clear', async () => {
  const page = fixture('page.html');
  const other = session.fromPartition('persist:other');
  // Without a partition, the window uses the default session.
  const windows = [undefined, 'persist:other'].map((partition) => new BrowserWindow({ webPreferences: { partition } }));
  await Promise.all(windows.map((window) => window.loadFile(page)));
  const [first, second] = windows as [BrowserWindow, BrowserWindow];
  await inPage(first, 'localStorage.place = "first"; 0');
  expect(await inPage(second, 'localStorage.place')).toBeUndefined();

  const cookie = { url: 'https://tenant.example', name: 'id', value: 'x', domain: 'tenant.example', secure: true };
  await other.cookies.set({ ...cookie, httpOnly: true });
  // The cookie was set for the domain `tenant.example`, so it also applies to the subdomain `www`
  // and to any path there.
  const found = await other.cookies.get({ url: 'https://www.tenant.example/a' });
  // The cookie was set without an expiry date, which makes it a session cookie.
  expect(found).toMatchObject([{ name: 'id', value: 'x', httpOnly: true, session: true }]);
  expect(await session.defaultSession.cookies.get({})).toEqual([]);
  await other.cookies.remove(cookie.url, 'id');
  expect(await other.cookies.get({})).toEqual([]);

  await session.defaultSession.clearStorageData();
  // The page is still open, so clearing must also take effect in a running page.
  expect(await inPage(first, 'localStorage.length')).toBe(0);
});

it('a page can close its window, unless the host prevents it', async () => {
  const window = await openPage();
  const refuse = (event: { preventDefault(): void }) => event.preventDefault();
  const asked = new Promise((resolve) => window.once('close', resolve));
  window.on('close', refuse);
  await inPage(window, 'close(); 0');
  // Waits until the request to close has reached the host. Otherwise, the next check could pass
  // just because it came too early.
  await asked;
  expect(window.isDestroyed()).toBe(false);
  window.off('close', refuse);
  const closed = new Promise((resolve) => window.once('closed', resolve));
  await inPage(window, 'close(); 0');
  await closed;
});

it('when a partition is cleared after its window has closed, all of its files are deleted', async () => {
  const partition = session.fromPartition('persist:sign-in');
  const window = new BrowserWindow({ webPreferences: { partition: 'persist:sign-in' } });
  await window.loadFile(fixture('page.html'));
  await inPage(window, 'localStorage.setItem("account", "ada"); 0');
  const folder = partition.storagePath as string;
  // Without this check, the folder's absence at the end would prove nothing.
  expect(existsSync(folder)).toBe(true);
  window.destroy();
  // Repeats the clearing itself and not just the check, because one attempt right after `destroy`
  // may not be enough to remove the folder.
  await vi.waitFor(async () => {
    await partition.clearStorageData();
    expect(existsSync(folder)).toBe(false);
  });
});
