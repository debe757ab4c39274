/*
 * Tests global shortcuts with real key presses, which `xdotool` sends to a test display. A second
 * X client, `program`, plays the other program that competes for keys. The tests share this
 * display and the registered shortcuts, so each one uses different keys.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { beforeAll, expect, it, vi } from 'vitest';
import { x11Connection } from './connectX11';
import { globalShortcut } from './globalShortcut';
import { describeWithDisplay, eventually, startTestDisplay, startTestProgram, type TestProgram } from './testDisplay';

const run = promisify(execFile);
const press = (keys: string) => run('xdotool', ['key', keys]);
const CONTROL = 4;
/**
 * A keycode, because grabs in X11 name the physical key and not its character.
 */
const J_KEY = 44;

describeWithDisplay('a global shortcut', () => {
  let program: TestProgram;

  beforeAll(async () => {
    const display = await startTestDisplay();
    program = await startTestProgram(display.display);
    // Vitest runs the function that `beforeAll` returns after the last test of this block.
    return async () => {
      program.stop();
      await display.stop();
    };
  });

  it('a shortcut works in every program and with Num Lock on, until it is unregistered', async () => {
    const pressed = vi.fn();
    expect(globalShortcut.register('Control+Shift+K', pressed)).toBe(true);
    // Names are compared after parsing, so another spelling of the same keys counts as already
    // registered.
    expect(globalShortcut.register('ctrl+shift+k', pressed)).toBe(false);
    expect(globalShortcut.isRegistered('CmdOrCtrl+Shift+K')).toBe(true);
    await press('ctrl+shift+k');
    await eventually(() => expect(pressed).toHaveBeenCalledTimes(1));
    // Num Lock stays on from here. It adds 16 to the modifiers of each key press, which only
    // matches because a grab with this bit exists and the bit is masked out before the comparison.
    await press('Num_Lock');
    await press('ctrl+shift+k');
    await eventually(() => expect(pressed).toHaveBeenCalledTimes(2));
    // Neither this press, which has Alt as an extra modifier, nor the one after `unregister` may
    // trigger the shortcut. The last line of the test checks both.
    await press('ctrl+alt+shift+k');
    globalShortcut.unregister('Control+Shift+K');
    await press('ctrl+shift+k');
    // Serves as an end mark. Events arrive in order, so once this shortcut has run, the earlier
    // presses have been handled and the count of 2 is final.
    const last = vi.fn();
    globalShortcut.register('Super+F5', last);
    await press('super+F5');
    await eventually(() => expect(last).toHaveBeenCalled());
    expect(pressed).toHaveBeenCalledTimes(2);
  });

  it('a shortcut is triggered only once while its key is held down', async () => {
    const pressed = vi.fn();
    globalShortcut.register('F9', pressed);
    // The key is held in a single `xdotool` call, long enough for the server to start repeating
    // it. The repeated presses must be ignored.
    await run('xdotool', ['keydown', 'F9', 'sleep', '0.9', 'keyup', 'F9']);
    await eventually(() => expect(pressed).toHaveBeenCalledTimes(1));
  });

  it('a shortcut can’t be registered while another program uses the same keys', async () => {
    const root = x11Connection()?.root ?? 0;
    // Takes the keys without any lock modifier only. One refusal among the four grabs is enough to
    // make `register` return false. The promise resolves in the callback, so the grab is in place
    // before the app tries.
    await new Promise<void>((resolve) => program.client.GrabKey(root, 0, CONTROL, J_KEY, 1, 1, () => resolve()));
    expect(globalShortcut.register('Control+J', () => {})).toBe(false);
    expect(globalShortcut.isRegistered('Control+J')).toBe(false);
    program.client.UngrabKey(root, J_KEY, CONTROL);
    // The release is sent over the other program's connection and may arrive after the app's first
    // attempt, so the registration is repeated until it succeeds.
    await eventually(() => expect(globalShortcut.register('Control+J', () => {})).toBe(true));
  });

  it('registering a shortcut with invalid keys throws an error', () => {
    // The last part is always read as the key, so "Shift" alone fails as an unknown key, while
    // "Hyper+A" fails as an unknown modifier.
    for (const name of ['Control+Nothing', 'Hyper+A', 'Control+', 'Shift', '']) {
      expect(() => globalShortcut.register(name, () => {}), name).toThrow(TypeError);
    }
  });
});
