/*
 * Tests menus and dialogs with real windows on a test display, where `xdotool` plays the user and
 * `xwininfo` reports window positions. All tests share one window and its page, and they depend on
 * their order: the second one expects the text and click count that the first has left, and the
 * last one turns the text field into a file input. Since windows react with a delay, most checks
 * are repeated with `eventually` until they hold.
 */
import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { BaseWindow } from 'electron';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { app } from '../app/app';
import { windowLifecycle } from '../lifecycle';
import { BrowserWindow } from '../windows/BrowserWindow';
import { screen } from '../x11/screen';
import { describeWithDisplay, eventually, startTestDisplay } from '../x11/testDisplay';
import { dialog } from './dialog';
import { Menu } from './Menu';

// These tests need the app's own file dialog. If a program such as `zenity` is installed, the app would use the dialog
// of that program instead.
vi.mock('./files/chooseProgramFiles', () => ({ chooseProgramFiles: async () => null }));

const run = promisify(execFile);
/**
 * The page counts clicks and focuses its field, so it reveals any key or click that reaches it.
 */
const page = 'data:text/html,<body onclick="clicks++"><input id=field autofocus><script>clicks=0</script>';

let display: Awaited<ReturnType<typeof startTestDisplay>>;
let folder = '';
let window: BrowserWindow;

/** Simulates the user's keyboard and mouse on the test display. */
const person = (...words: string[]) => run('xdotool', words);
/**
 * Joins both values into one string: “a0” means that the page received the key A and no click.
 */
const seen = () => window.webContents.executeJavaScript('field.value + clicks');

/** Returns the screen positions of all windows with this title. */
async function placesOf(title: string): Promise<number[][]> {
  const { stdout } = await run('xwininfo', ['-root', '-tree']);
  const lines = stdout.split('\n').filter((line) => line.includes(`"${title}"`));
  // Reads the position at the end of a line, so “+300+200” becomes [300, 200]. A negative
  // coordinate appears as “+-500”. A line without a position gives an empty array.
  return lines.map((line) => (/\+(-?\d+)\+(-?\d+)$/.exec(line.trim()) ?? []).slice(1).map(Number));
}

/** Waits until the window with this title has the keyboard focus. */
const opens = (title: string) =>
  eventually(async () => {
    const { stdout } = await run('xdotool', ['getwindowfocus', 'getwindowname']);
    expect(stdout.trim()).toBe(title);
  });

describeWithDisplay('menus and dialogs on the screen', () => {
  beforeAll(async () => {
    folder = mkdtempSync(join(tmpdir(), 'menus-'));
    display = await startTestDisplay();
    // With a session bus, the desktop's file dialog would open instead of the app's own.
    vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', '');
    app.setPath('userData', join(folder, 'data'));
    // Without a listener for this event, Electron quits the app when its last window closes.
    app.on('window-all-closed', () => {});
    await screen.start();
    // Without a frame, the page starts exactly at 50, 50, so the tests can convert page positions
    // to screen positions by adding 50.
    window = new BrowserWindow({ x: 50, y: 50, width: 700, height: 500, frame: false });
    await window.loadURL(page);
    // Keys from `xdotool` go to the focused window, so no test may start earlier.
    await eventually(() => expect(window.isFocused()).toBe(true));
  });

  afterAll(async () => {
    await windowLifecycle()?.endProcesses();
    await display?.stop();
    vi.unstubAllEnvs();
  });

  it('a menu receives keys and clicks while the window keeps the keyboard focus', async () => {
    const blur = vi.fn();
    window.on('blur', blur);
    const click = vi.fn();
    const closed = vi.fn();
    const menu = Menu.buildFromTemplate([
      { label: 'Copy', enabled: false },
      { label: 'More', submenu: [{ label: 'Later', click }] },
    ]);
    // A menu without a given position opens at the mouse pointer, so the pointer is moved first.
    await person('mousemove', '300', '200');
    menu.popup({ callback: closed });
    await eventually(async () => expect(await placesOf('Menu')).toContainEqual([300, 200]));
    // Down skips the disabled “Copy” and reaches “More”, and Right opens its submenu.
    await person('key', 'Down', 'Right');
    await eventually(async () => expect(await placesOf('Menu')).toHaveLength(2));
    // The submenu must not open to the left of its parent. The default of -1 makes the check fail
    // for a line without a position.
    await eventually(async () => expect((await placesOf('Menu')).every(([x = -1]) => x >= 300)).toBe(true));
    await person('key', 'Return');
    await eventually(() => expect(click).toHaveBeenCalledOnce());
    expect(click.mock.lastCall?.[1]).toBe(window);

    menu.popup({ x: 10, y: 20 });
    // The given position is relative to the window: 50 + 10 and 50 + 20.
    await eventually(async () => expect(await placesOf('Menu')).toContainEqual([60, 70]));
    // This point is outside the menu but inside the window. The click must close the menu without
    // reaching the page, which the click count of 0 confirms below.
    await person('mousemove', '600', '500', 'click', '1');
    // A closed menu may still be in the window list, but then it must be to the left of the
    // screen.
    await eventually(async () => expect((await placesOf('Menu')).every(([x = 0]) => x < 0)).toBe(true));
    // The callback belongs to the first `popup` call, so closing the second menu must not call it
    // again.
    expect(closed).toHaveBeenCalledOnce();
    expect(blur).not.toHaveBeenCalled();
    await person('key', 'a');
    await eventually(async () => expect(await seen()).toBe('a0'));
  });

  it('a message box blocks the window that has opened it, until the user responds', async () => {
    const ask = () =>
      dialog.showMessageBox(window as unknown as BaseWindow, {
        title: 'Discard?',
        message: 'Discard?',
        buttons: ['Cancel', 'Discard'],
        checkboxLabel: 'Always',
      });
    const focusPage = vi.spyOn(window.webContents, 'focus');
    const answer = ask();
    await opens('Discard?');
    await eventually(() => expect(window.isFocused()).toBe(false));
    // The listener is added before the click, because the focus event could otherwise pass
    // unnoticed.
    const clicked = once(window, 'focus');
    await person('mousemove', '60', '500', 'click', '1');
    await clicked;
    // The click focuses the blocked window only briefly, and then the message box must get the
    // focus back.
    await opens('Discard?');
    // Shift+Tab moves from the buttons to the checkbox and Space ticks it. Tab returns to the
    // buttons, Right moves to “Discard” and Return presses it.
    await person('key', 'shift+Tab', 'space', 'Tab', 'Right', 'Return');
    expect(await answer).toEqual({ response: 1, checkboxChecked: true });
    await eventually(() => expect(window.isFocused()).toBe(true));
    await eventually(() => expect(focusPage).toHaveBeenCalled());
    // Unchanged since the first test, so neither the click nor the keys have reached the page.
    expect(await seen()).toBe('a0');

    const refused = ask();
    await opens('Discard?');
    await person('key', 'Escape');
    expect(await refused).toEqual({ response: 0, checkboxChecked: false });
    const control = new AbortController();
    const aborted = dialog.showMessageBox({ message: 'Wait', buttons: ['Go on', 'No'], signal: control.signal });
    control.abort();
    // Aborting gives the same kind of answer as cancelling, here the index of “No”.
    expect(await aborted).toMatchObject({ response: 1 });
  });

  it('the save dialog returns the path for the file name that the user types', async () => {
    const options = { defaultPath: join(folder, 'film.mp4'), filters: [{ name: 'Film', extensions: ['mp4'] }] };
    const saved = dialog.showSaveDialog(window as unknown as BaseWindow, options);
    await opens('Save File');
    // Only “film” is selected in the name field, so typing replaces it and keeps “.mp4”.
    await person('type', 'new');
    await person('key', 'Return');
    expect(await saved).toEqual({ canceled: false, filePath: join(folder, 'new.mp4') });
  });

  it('a click on a file input opens a dialog with only the accepted files, and the page gets an event if the user cancels', async () => {
    for (const name of ['lake.png', 'plan.txt']) writeFileSync(join(folder, name), '');
    const inPage = (code: string) => window.webContents.executeJavaScript(code);
    // The final 0 is the result of the script. Otherwise it would be the `oncancel` function,
    // which can't be sent out of the page.
    await inPage('field.type = "file"; field.accept = "image/*"; field.oncancel = () => { clicks = "refused" }; 0');
    // This is 40, 20 in the page, which lies on the file input.
    const press = ['mousemove', '90', '70', 'click', '1'];
    await person(...press);
    await opens('Open File');
    // End selects the last row. This would be “plan.txt” if the dialog ignored the accepted types.
    await person('key', 'End', 'Return');
    await eventually(async () => expect(await inPage('field.files[0]?.name')).toBe('lake.png'));
    await person(...press);
    await opens('Open File');
    await person('key', 'Escape');
    await eventually(async () => expect(await inPage('clicks')).toBe('refused'));
  });
});
