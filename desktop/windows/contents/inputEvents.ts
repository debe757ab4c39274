/*
 * Turns an Electron input event into a DevTools input command for the page. An event with a
 * `keyCode` is a keyboard event, and its accelerator name is first translated into the key, code
 * and Windows key code that a page expects. Other events are handled as mouse events. Both kinds
 * share one bit mask of modifiers.
 */
import type { KeyboardInputEvent, MouseInputEvent, MouseWheelInputEvent } from 'electron';
import type { DevToolsSession } from '../chromium/DevToolsConnection';

export type AnyInputEvent = KeyboardInputEvent | MouseInputEvent | MouseWheelInputEvent;

const modifierBits: Record<string, number> = {
  alt: 1,
  control: 2,
  ctrl: 2,
  meta: 4,
  command: 4,
  cmd: 4,
  shift: 8,
};

/** Names of accelerators, as the page knows these keys, with their Windows key codes. */
const namedKeys: Record<string, [key: string, keyCode: number, text?: string]> = {
  return: ['Enter', 13, '\r'],
  enter: ['Enter', 13, '\r'],
  tab: ['Tab', 9],
  space: [' ', 32, ' '],
  backspace: ['Backspace', 8],
  delete: ['Delete', 46],
  insert: ['Insert', 45],
  escape: ['Escape', 27],
  esc: ['Escape', 27],
  up: ['ArrowUp', 38],
  down: ['ArrowDown', 40],
  left: ['ArrowLeft', 37],
  right: ['ArrowRight', 39],
  home: ['Home', 36],
  end: ['End', 35],
  pageup: ['PageUp', 33],
  pagedown: ['PageDown', 34],
};

function describeKey(name: string): { key: string; code: string; windowsVirtualKeyCode: number; text?: string } {
  const named = namedKeys[name.toLowerCase()];
  if (named) {
    const [key, windowsVirtualKeyCode, text] = named;
    return { key, code: key === ' ' ? 'Space' : key, windowsVirtualKeyCode, ...(text ? { text } : {}) };
  }
  // The Windows codes of the function keys follow each other, so F5 gets 111 + 5 = 116.
  const functionKey = /^F(\d+)$/i.exec(name)?.[1];
  if (functionKey)
    return { key: `F${functionKey}`, code: `F${functionKey}`, windowsVirtualKeyCode: 111 + +functionKey };
  // For letters and digits, the Windows code is the character code of the upper-case form: "a"
  // gives `KeyA` and 65, but its text stays "a".
  const code = /^[a-z]$/i.test(name) ? `Key${name.toUpperCase()}` : /^\d$/.test(name) ? `Digit${name}` : '';
  return { key: name, code, windowsVirtualKeyCode: name.toUpperCase().charCodeAt(0), text: name };
}

export function dispatchInput(page: DevToolsSession, event: AnyInputEvent): void {
  // Combines the bits, so `ctrl` and `shift` give 2 | 8 = 10. An unknown name adds nothing.
  const modifiers = (event.modifiers ?? []).reduce((bits, name) => bits | (modifierBits[name.toLowerCase()] ?? 0), 0);
  if ('keyCode' in event) {
    const { text, ...key } = describeKey(event.keyCode);
    if (event.type === 'char') page.tell('Input.dispatchKeyEvent', { type: 'char', text: text ?? '', modifiers });
    else {
      // Both `keyDown` and `rawKeyDown` end up here without their text. A character is only typed
      // by a separate `char` event.
      const type = event.type === 'keyUp' ? 'keyUp' : 'rawKeyDown';
      page.tell('Input.dispatchKeyEvent', { type, modifiers, ...key });
    }
    return;
  }
  const { x, y, button = 'left', clickCount = 1 } = event as MouseInputEvent;
  const place = { x, y, modifiers };
  if (event.type === 'mouseWheel') {
    const { deltaX = 0, deltaY = 0 } = event as MouseWheelInputEvent;
    // The sign is that of the content's movement here, and of the page's offset there.
    page.tell('Input.dispatchMouseEvent', { type: 'mouseWheel', ...place, deltaX: -deltaX, deltaY: -deltaY });
    return;
  }
  const types = { mouseDown: 'mousePressed', mouseUp: 'mouseReleased', mouseMove: 'mouseMoved' } as const;
  const type = types[event.type as keyof typeof types];
  // Types without a counterpart in the table, such as `mouseEnter`, are dropped.
  if (!type) return;
  page.tell(
    'Input.dispatchMouseEvent',
    type === 'mouseMoved' ? { type, ...place } : { type, ...place, button, clickCount },
  );
}
