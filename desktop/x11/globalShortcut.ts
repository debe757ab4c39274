import type { XEvent } from 'x11';
import { x11Connection } from './connectX11';
import { type KeyCombination, parseKeyCombination, SHIFT } from './keys';
import type { XConnection } from './XConnection';
import { NEEDED_RESPONSE_TIMEOUT_MS, type Request } from './XTransport';

/**
 * In X11, Caps Lock and Num Lock count as modifiers. Shortcuts must work with and without them, so each shortcut is
 * registered for all four cases.
 */
const locks = [0, 2, 16, 18];
const REAL_MODIFIERS = 0xed;
const ASYNCHRONOUS = 1;
const KEYS_CHANGED = 1;

interface Shortcut extends KeyCombination {
  run: () => void;
  keycode: number;
  /** The modifier keys that the user must press. They include Shift if the character needs it on this keyboard. */
  pressed: number;
}

/** Keyed by modifiers and key, so that "Ctrl+A" and "Control+A" are the same shortcut. */
const shortcuts = new Map<string, Shortcut>();
let listening: XConnection | null = null;
let lastRelease: XEvent | null = null;

const identity = ({ modifiers, keysym }: KeyCombination): string => `${modifiers}+${keysym}`;

function findKey(connection: XConnection, { keysym, modifiers }: KeyCombination) {
  const { min_keycode: first, max_keycode: last } = connection.display;
  const ask: Request<number[][]> = (client, done) => client.GetKeyboardMapping(first, last - first + 1, done);
  const rows = connection.askNow(ask, NEEDED_RESPONSE_TIMEOUT_MS) ?? [];
  const isSign = !/[a-z\d]/.test(String.fromCharCode(keysym));
  // Columns 0 and 1 contain the characters of the first keyboard layout, without and with Shift. Columns 2 and 3
  // contain those of the second layout.
  for (const column of [0, 1, 2, 3]) {
    const row = rows.findIndex((keysyms) => keysyms[column] === keysym);
    const shift = isSign && column % 2 === 1 ? SHIFT : 0;
    if (row >= 0) return { keycode: first + row, pressed: modifiers | shift };
  }
  return null;
}

/** Reserves a key combination for this app. Returns false when another program uses it. */
function grab(connection: XConnection, { keycode, pressed }: Pick<Shortcut, 'keycode' | 'pressed'>): boolean {
  let isRefused = false;
  const { root } = connection;
  connection.tell((client) => {
    for (const lock of locks) {
      client.GrabKey(root, 0, pressed | lock, keycode, ASYNCHRONOUS, ASYNCHRONOUS, (error) => {
        isRefused ||= Boolean(error);
        return true;
      });
    }
  });
  // Waits for the response to an unrelated request. The X server responds in order, so all errors of the requests above
  // have arrived by then.
  connection.askNow((client, done) => client.GetInputFocus(done), NEEDED_RESPONSE_TIMEOUT_MS);
  if (isRefused) release(connection, { keycode, pressed });
  return !isRefused;
}

function release(connection: XConnection, { keycode, pressed }: Pick<Shortcut, 'keycode' | 'pressed'>): void {
  connection.tell((client) => {
    for (const lock of locks) client.UngrabKey(connection.root, keycode, pressed | lock);
  });
}

function listen(connection: XConnection): void {
  if (listening === connection) return;
  listening = connection;
  connection.onEvent((event) => {
    if (event.name === 'KeyRelease') lastRelease = event;
    if (event.name === 'KeyPress') press(event);
    if (event.name === 'MappingNotify' && event.request === KEYS_CHANGED) followKeys(connection);
  });
}

/** Called when the keyboard layout may have changed. If a shortcut is on another key now, reserves this key. */
function followKeys(connection: XConnection): void {
  const moved = [...shortcuts.values()].flatMap((shortcut) => {
    const key = findKey(connection, shortcut);
    const isSame = key?.keycode === shortcut.keycode && key.pressed === shortcut.pressed;
    return key && !isSame ? [{ shortcut, key }] : [];
  });
  for (const { shortcut } of moved) release(connection, shortcut);
  for (const { shortcut, key } of moved) grab(connection, Object.assign(shortcut, key));
}

function press({ keycode, time, buttons = 0 }: XEvent): void {
  // While a key is held down, X11 repeatedly reports that it was released and pressed at the same time. These reports
  // must not trigger the shortcut again.
  if (lastRelease?.keycode === keycode && lastRelease?.time === time) return;
  for (const shortcut of [...shortcuts.values()]) {
    if (shortcut.keycode === keycode && shortcut.pressed === (buttons & REAL_MODIFIERS)) shortcut.run();
  }
}

/** Shortcuts that work in every program. */
export const globalShortcut = {
  /**
   * Registers a shortcut. Returns false when the keys are already in use or missing on the keyboard, or when there is
   * no X server.
   */
  register(accelerator: string, run: () => void): boolean {
    const combination = parseKeyCombination(accelerator);
    const connection = x11Connection();
    const key = connection && findKey(connection, combination);
    if (!key || shortcuts.has(identity(combination)) || !grab(connection, key)) return false;
    listen(connection);
    shortcuts.set(identity(combination), { ...combination, ...key, run });
    return true;
  },
  isRegistered: (accelerator: string): boolean => shortcuts.has(identity(parseKeyCombination(accelerator))),
  unregister(accelerator: string): void {
    const name = identity(parseKeyCombination(accelerator));
    const shortcut = shortcuts.get(name);
    const connection = x11Connection();
    if (shortcut && connection) release(connection, shortcut);
    shortcuts.delete(name);
  },
};
