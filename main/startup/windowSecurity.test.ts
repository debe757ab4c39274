import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { app, BrowserWindow, cancellable, session } from '../testing/fakeElectron';
import { guardNewWindows } from './guardNewWindows';
import { appRoot } from './hostPaths';

vi.mock('electron', () => import('../testing/fakeElectron'));

const sources = readdirSync(join(appRoot, 'main'), { recursive: true, encoding: 'utf8' })
  .filter((name) => name.endsWith('.ts') && !name.includes('.test.') && !name.startsWith('testing'))
  .map((name) => ({ name, text: readFileSync(join(appRoot, 'main', name), 'utf8') }));

/**
 * Returns the object literals that follow a pattern in the source code, for example the options of each `new
 * BrowserWindow`.
 */
function literalsAfter(text: string, start: RegExp): string[] {
  return [...text.matchAll(start)].map(({ index, 0: found }) => {
    let depth = 0;
    let at = index + found.length - 1;
    const from = at;
    do {
      depth += { '{': 1, '}': -1 }[text[at] ?? '}'] ?? 0;
      at += 1;
    } while (depth > 0);
    return text.slice(from, at);
  });
}

const safe = { sandbox: 'true', contextIsolation: 'true', nodeIntegration: 'false' };
const unsafe = [
  ['webSecurity', 'false'],
  ['allowRunningInsecureContent', 'true'],
  ['experimentalFeatures', 'true'],
  ['nodeIntegrationInWorker', 'true'],
  ['nodeIntegrationInSubFrames', 'true'],
  ['webviewTag', 'true'],
] as const;

it('every window isolates its page from the computer', () => {
  let windows = 0;
  for (const { name, text } of sources) {
    const opened = literalsAfter(text, /new BrowserWindow\(\{/g);
    expect(opened.length, name).toBe(text.match(/new BrowserWindow\(/g)?.length ?? 0);
    // With `...options`, the caller of the function sets the security settings. The caller's file is checked too.
    for (const options of opened) expect(options, name).toMatch(/webPreferences: \{|\.\.\.options/);
    windows += opened.length;
    const preferences = literalsAfter(text, /webPreferences: \{/g);
    expect(preferences.length, name).toBe(text.match(/\bwebPreferences\b/g)?.length ?? 0);
    for (const literal of preferences) {
      const members = Object.fromEntries(
        [...literal.matchAll(/(\w+): ([^,\n} ]+)/g)].map(([, key, value]) => [key, value]),
      );
      expect(members, name).toMatchObject(safe);
      for (const [member, value] of unsafe) expect(members[member], `${member} in ${name}`).not.toBe(value);
      expect(Object.keys(members), name).not.toContain('enableBlinkFeatures');
    }
  }
  expect(windows).toBeGreaterThan(9);
});

it('in the host, only reviewed files handle messages from pages or open external addresses', () => {
  const using = (call: RegExp) => sources.filter(({ text }) => call.test(text)).map(({ name }) => name);
  // Each of these files checks the sender of a message: it compares the sender with its own window or calls
  // `canUseChannel`.
  expect(using(/\bipcMain\.(on|once|handle)\(/).sort()).toEqual([
    'bridgeServices/installBridgeServices.ts',
    'drive/installDriveIpcHandlers.ts',
    'ipc/pageMessages.ts',
    'screencapture/captureHost.ts',
    'screencapture/editor/syncClipboard.ts',
    'screencapture/recording/showRecordingOverlay.ts',
    'screencapture/scrolling/runScrollCapture.ts',
    'screencapture/selection/selectAreaOnScreens.ts',
    'zozuri/toastSupport.ts',
  ]);
  // Each of these files checks addresses before opening them, or opens only pages of the system's settings.
  expect(using(/\bshell\.openExternal\(/).sort()).toEqual([
    'bridgeServices/shellRequests.ts',
    'links/openExternalGuarded.ts',
    'permissions/notificationPermission.ts',
    'screencapture/permissions.ts',
    'sso/openSsoInBrowser.ts',
    'updates/installUpdateHandlers.ts',
    'zozuri/capturePermissions.ts',
  ]);
});

it('a new window or session gets the security rules before its page loads', () => {
  guardNewWindows();
  const partition = session.fromPartition('persist:another');
  app.emit('session-created', partition);
  const callback = vi.fn();
  const ask = partition.setPermissionRequestHandler.mock.calls[0]?.[0] as unknown as (...values: unknown[]) => void;
  ask(null, 'media', callback, { requestingUrl: 'https://a.example/' });
  expect(callback).toHaveBeenCalledExactlyOnceWith(false);

  const { webContents } = new BrowserWindow();
  const attach = cancellable();
  webContents.emit('will-attach-webview', attach);
  const leave = { ...cancellable(), url: 'https://a.example/' };
  webContents.emit('will-navigate', leave);
  const open = webContents.setWindowOpenHandler.mock.calls[0]?.[0] as (wanted: object) => unknown;
  expect([attach.defaultPrevented, leave.defaultPrevented, open({ url: 'about:blank' })]).toEqual([
    true,
    true,
    { action: 'deny' },
  ]);
});
