import type { XClient, XEvent } from 'x11';
import { x11Connection } from '../../x11/connectX11';

interface InputListener {
  /** `x` and `y` are the position of the pointer on the screen. */
  onPointer(kind: 'move' | 'press' | 'release', x: number, y: number): void;
  onWheel(x: number, y: number, distance: number): void;
  /** `key` has the same name as in a page's keyboard events. */
  onKey(key: string): void;
}

interface PointerEvent extends XEvent {
  rootx: number;
  rooty: number;
}

type Done = (error: Error | null | undefined, status: number) => true;
/** Requests of the `x11` package that only menus need. */
interface GrabbingClient extends XClient {
  GrabPointer(
    window: number,
    ownerEvents: number,
    mask: number,
    pointerMode: number,
    keyboardMode: number,
    confineTo: number,
    cursor: number,
    time: number,
    done: Done,
  ): void;
  GrabKeyboard(window: number, ownerEvents: number, time: number, pointer: number, keyboard: number, done: Done): void;
  UngrabPointer(time: number): void;
  UngrabKeyboard(time: number): void;
}

const SUCCESS = 0;
const ASYNCHRONOUS = 1;
const NOW = 0;
/** Event mask for pressing and releasing mouse buttons, and for movements. */
const POINTER_EVENTS = 4 | 8 | 64;
/**
 * Milliseconds between two attempts to grab the mouse or the keyboard. Grabbing the mouse fails while the user still
 * holds the mouse button that has opened the menu.
 */
const RETRY_MS = 15;
const WHEEL_UP = 4;
const WHEEL_DOWN = 5;
const WHEEL_STEP = 60;

const keys: Record<number, string> = {
  65293: 'Enter',
  65421: 'Enter',
  65307: 'Escape',
  65289: 'Tab',
  65360: 'Home',
  65361: 'ArrowLeft',
  65362: 'ArrowUp',
  65363: 'ArrowRight',
  65364: 'ArrowDown',
  65367: 'End',
};
const FIRST_UNICODE = 0x1000000;

function keyName(keysym: number): string {
  const named = keys[keysym];
  if (named) return named;
  if (keysym >= FIRST_UNICODE) return String.fromCodePoint(keysym - FIRST_UNICODE);
  return keysym > 0 && keysym < 0x100 ? String.fromCharCode(keysym) : '';
}

/**
 * Sends all keys and clicks to the open menu, although another window has the keyboard focus. Returns a function that
 * stops this. Does nothing without an X server.
 */
export function grabInput(listener: InputListener): () => void {
  const connection = x11Connection();
  if (!connection) return () => {};
  const { root, display } = connection;
  const { min_keycode: first, max_keycode: last } = display;
  const rows = connection.askNow<number[][]>((client, done) =>
    client.GetKeyboardMapping(first, last - first + 1, done),
  );
  let isOver = false;

  const onButton = (kind: 'press' | 'release', button: number, x: number, y: number) => {
    if (button !== WHEEL_UP && button !== WHEEL_DOWN) listener.onPointer(kind, x, y);
    else if (kind === 'press') listener.onWheel(x, y, button === WHEEL_UP ? -WHEEL_STEP : WHEEL_STEP);
  };
  const stopListening = connection.onEvent((event) => {
    const { x, y } = connection.toPoints({ x: (event as PointerEvent).rootx, y: (event as PointerEvent).rooty });
    if (event.name === 'MotionNotify') listener.onPointer('move', x, y);
    else if (event.name === 'ButtonPress') onButton('press', event.keycode ?? 0, x, y);
    else if (event.name === 'ButtonRelease') onButton('release', event.keycode ?? 0, x, y);
    else if (event.name === 'KeyPress') {
      const keysyms = rows?.[(event.keycode ?? 0) - first] ?? [];
      const layout = ((event.buttons ?? 0) >> 13) & 3;
      const key = keyName(keysyms[layout * 2] || (keysyms[0] ?? 0));
      if (key) listener.onKey(key);
    }
  });

  const hold = async (take: (client: GrabbingClient, done: Done) => void) => {
    while (!isOver && connection.isOpen) {
      const status = await connection.ask<number>((client, done) => take(client as GrabbingClient, done));
      if (status === SUCCESS || status === null) return;
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
    }
  };
  void hold((client, done) => client.GrabPointer(root, 0, POINTER_EVENTS, ASYNCHRONOUS, ASYNCHRONOUS, 0, 0, NOW, done));
  void hold((client, done) => client.GrabKeyboard(root, 0, NOW, ASYNCHRONOUS, ASYNCHRONOUS, done));

  return () => {
    isOver = true;
    stopListening();
    connection.tell((client) => {
      (client as GrabbingClient).UngrabPointer(NOW);
      (client as GrabbingClient).UngrabKeyboard(NOW);
    });
  };
}
