/*
 * Tests the launch record and the window trace against a fake Electron. Both modules keep state
 * between calls: the record remembers that it was written, and the trace collects its lines. The
 * launch tests therefore load a new module for each simulated start, while the trace tests look at
 * the last line or at differences in the line count.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { HostLog } from '../hostLog';
import { app, BrowserWindow, resetFakeElectron } from '../testing/fakeElectron';
import { temporaryFolder } from '../testing/temporaryFolder';
import { appendTraceLine, getWindowRaiseTrace, installWindowRaiseTrace, traceWindowRaise } from './windowRaiseTrace';

vi.mock('electron', () => import('../testing/fakeElectron'));

describe('starting the app', () => {
  const launch = async (version: string) => {
    // The flag for "already written" lives in the module, so a fresh import stands for a new
    // process.
    vi.resetModules();
    const { writeLaunchRecord } = await import('./writeLaunchRecord');
    const info = vi.fn();
    writeLaunchRecord({ info } as unknown as HostLog, app as never, version);
    writeLaunchRecord({ info } as unknown as HostLog, app as never, version);
    // One launch logs two lines, so two calls here show that the second `writeLaunchRecord` did
    // nothing.
    expect(info).toHaveBeenCalledTimes(2);
    return String(info.mock.calls[0]);
  };

  it('the log mentions an update only on the first start after the update', async () => {
    app.userData = temporaryFolder();
    vi.stubEnv('ZEDER', undefined);
    expect(await launch('1.0.1')).toMatch(/^\[boot\] Dadizi Desktop 1\.0\.1 — env=production dev .* locale=en-GB$/);
    expect(await launch('1.0.1')).toContain('Desktop 1.0.1 —');
    expect(await launch('1.0.2')).toContain('Desktop 1.0.2 (updated from 1.0.1) —');
    // Both contents count as no previous version. If the saved 1.0.2 were still read, the line
    // would mention an update.
    for (const broken of ['{"version":""}', 'no JSON']) {
      writeFileSync(join(app.userData, 'last-launch.json'), broken);
      expect(await launch('1.0.3')).toContain('Desktop 1.0.3 —');
    }
  });
});

describe('the log of shown and focused windows', () => {
  const lastLine = () => getWindowRaiseTrace().split('\n').at(-1) ?? '';

  beforeEach(() => resetFakeElectron());

  it('each line of the window log describes the shown window and the window with the keyboard focus', () => {
    const win = new BrowserWindow({ title: 'Main' });
    win.focus();
    traceWindowRaise('showMainWindow', win as never, { source: 'tray:click' });
    const snapshot = { id: win.id, title: 'Main', visible: false, minimized: false, focused: true };
    expect(lastLine()).toMatch(/^\d{4}-\d\d-\d\dT[\d:.]+Z \[window-raise\] showMainWindow \{/);
    // Cuts off the time and the label, up to the first brace, which leaves the JSON.
    expect(JSON.parse(lastLine().replace(/^[^{]+/, ''))).toEqual({
      source: 'tray:click',
      target: snapshot,
      focusedWindow: snapshot,
    });
    win.destroy();
    traceWindowRaise('late', win as never);
    expect(lastLine()).toContain('"target":{"destroyed":true},"focusedWindow":null');
  });

  it('the window log contains the events of all windows, but only the newest 300 lines', () => {
    const early = new BrowserWindow();
    installWindowRaiseTrace();
    // The window may already be hooked by the install step. A second hook must not log its events
    // twice.
    app.emit('browser-window-created', {}, early);
    const before = getWindowRaiseTrace().split('\n').length;
    early.show();
    new BrowserWindow().hide();
    // One line for `show` and one for `hide`. Earlier tests leave lines in the trace, hence the
    // difference.
    expect(getWindowRaiseTrace().split('\n').length - before).toBe(2);

    const circular: Record<string, unknown> = {};
    circular.self = circular;
    for (let count = 0; count < 301; count += 1) appendTraceLine(`line ${count}`, circular);
    const lines = getWindowRaiseTrace().split('\n');
    expect([lines.length, lines[0]]).toEqual([300, expect.stringMatching(/ line 1 \[unserialisable detail\]$/)]);
  });
});
