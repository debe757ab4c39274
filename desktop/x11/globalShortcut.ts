import { connectX11, type XConnection } from './connectX11';
import { parseKeyCombination } from './keys';

/** Caps lock and num lock count as modifiers; a shortcut works whatever they are. */
const locks = [0, 2, 16, 18];
const MODIFIERS = 0x4d;
const ASYNCHRONOUS = 1;

interface Shortcut {
  run: () => void;
  /** Set once the server has taken the grabs. */
  keycode?: number;
  modifiers: number;
}

const shortcuts = new Map<string, Shortcut>();
let keysymRows: Promise<number[][]> | undefined;

function keyRows(connection: XConnection): Promise<number[][]> {
  if (!keysymRows) {
    const { min_keycode: first, max_keycode: last } = connection.display;
    keysymRows = connection
      .ask<number[][]>((client, done) => client.GetKeyboardMapping(first, last - first + 1, done))
      .then((rows) => rows ?? []);
    connection.onEvent((event) => {
      if (event.name !== 'KeyPress') return;
      const pressed = (event.buttons ?? 0) & MODIFIERS;
      for (const { keycode, modifiers, run } of shortcuts.values()) {
        if (keycode === event.keycode && modifiers === pressed) run();
      }
    });
  }
  return keysymRows;
}

/** Another program may hold the keys; then the shortcut is taken back. */
async function grab(accelerator: string, shortcut: Shortcut, keysym: number): Promise<void> {
  const connection = await connectX11();
  const rows = connection ? await keyRows(connection) : [];
  const row = rows.findIndex((keysyms) => keysyms.includes(keysym));
  if (!connection || row < 0 || shortcuts.get(accelerator) !== shortcut) return;
  const keycode = connection.display.min_keycode + row;
  shortcut.keycode = keycode;
  const refused = await Promise.all(
    locks.map(
      (lock) =>
        new Promise<boolean>((resolve) => {
          const { client, root } = connection;
          client.GrabKey(root, 0, shortcut.modifiers | lock, keycode, ASYNCHRONOUS, ASYNCHRONOUS, (error) => {
            resolve(Boolean(error));
            return true;
          });
        }),
    ),
  );
  if (refused.includes(true)) globalShortcut.unregister(accelerator);
}

/**
 * Keys that work whatever program has the focus. `register` answers before the server has: a shortcut that another
 * program turns out to hold is no longer registered a moment later.
 */
export const globalShortcut = {
  register(accelerator: string, run: () => void): boolean {
    const { keysym, modifiers } = parseKeyCombination(accelerator);
    if (shortcuts.has(accelerator)) return false;
    const shortcut: Shortcut = { run, modifiers };
    shortcuts.set(accelerator, shortcut);
    void grab(accelerator, shortcut, keysym);
    return true;
  },
  registerAll(accelerators: string[], run: () => void): void {
    for (const accelerator of accelerators) globalShortcut.register(accelerator, run);
  },
  isRegistered: (accelerator: string): boolean => shortcuts.has(accelerator),
  unregister(accelerator: string): void {
    const shortcut = shortcuts.get(accelerator);
    shortcuts.delete(accelerator);
    const { keycode, modifiers = 0 } = shortcut ?? {};
    if (keycode === undefined) return;
    void connectX11().then((connection) => {
      for (const lock of locks) connection?.client.UngrabKey(connection.root, keycode, modifiers | lock);
    });
  },
  unregisterAll(): void {
    for (const accelerator of [...shortcuts.keys()]) globalShortcut.unregister(accelerator);
  },
  setSuspended(): void {},
  isSuspended: (): boolean => false,
};
