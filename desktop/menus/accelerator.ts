import type { Input } from 'electron';

/** A parsed accelerator, such as "CmdOrCtrl+Shift+S". */
interface Accelerator {
  control: boolean;
  alt: boolean;
  shift: boolean;
  meta: boolean;
  /** The key's name in keyboard events, in lower case. */
  key: string;
}

const modifiers: Record<string, 'control' | 'alt' | 'shift' | 'meta'> = {
  control: 'control',
  ctrl: 'control',
  commandorcontrol: 'control',
  cmdorctrl: 'control',
  alt: 'alt',
  option: 'alt',
  altgr: 'alt',
  shift: 'shift',
  super: 'meta',
  meta: 'meta',
  command: 'meta',
  cmd: 'meta',
};

/** Keys whose name in an accelerator differs from that in keyboard events. */
const keyNames: Record<string, string> = {
  plus: '+',
  space: ' ',
  return: 'enter',
  esc: 'escape',
  up: 'arrowup',
  down: 'arrowdown',
  left: 'arrowleft',
  right: 'arrowright',
};

const shownKeys: Record<string, string> = {
  ' ': 'Space',
  escape: 'Esc',
  arrowup: 'Up',
  arrowdown: 'Down',
  arrowleft: 'Left',
  arrowright: 'Right',
  pageup: 'Page Up',
  pagedown: 'Page Down',
};

/** Parses an accelerator. Null when it has no key or an unknown modifier. */
export function parseAccelerator(text: string): Accelerator | null {
  // In "Ctrl++", the key is the plus sign.
  const parts = text.replace(/\+\+$/, '+Plus').split('+');
  const name = (parts.pop() ?? '').trim().toLowerCase();
  const accelerator = { control: false, alt: false, shift: false, meta: false, key: keyNames[name] ?? name };
  for (const part of parts) {
    const modifier = modifiers[part.trim().toLowerCase()];
    if (!modifier) return null;
    accelerator[modifier] = true;
  }
  return name && !modifiers[name] ? accelerator : null;
}

function keyText(key: string): string {
  return shownKeys[key] ?? (key.length === 1 ? key.toUpperCase() : `${key[0]?.toUpperCase()}${key.slice(1)}`);
}

/** Returns an accelerator as English text, such as "Ctrl+Shift+S". */
export function acceleratorText(text: string): string {
  const accelerator = parseAccelerator(text);
  if (!accelerator) return '';
  const { control, alt, shift, meta, key } = accelerator;
  const held = [control && 'Ctrl', alt && 'Alt', shift && 'Shift', meta && 'Super'].filter(Boolean);
  return [...held, keyText(key)].join('+');
}

type Pressed = Pick<Input, 'key' | 'code' | 'control' | 'alt' | 'shift' | 'meta'>;

export function isPressed(accelerator: Accelerator, input: Pressed): boolean {
  const { control, alt, shift, meta, key } = accelerator;
  if (control !== input.control || alt !== input.alt || meta !== input.meta) return false;
  const typed = input.key.toLowerCase();
  // Some keyboards need Shift to type a sign such as "+" or "?". So if the sign matches, Shift may be pressed even if
  // the accelerator doesn't contain it.
  if (typed === key && /^[^\p{L}\d]$/u.test(key)) return !shift || input.shift;
  if (shift !== input.shift) return false;
  if (typed === key) return true;
  // Some keyboards have no Latin letters, and Shift turns digits into signs. In these cases, the position of the key
  // counts instead of its character.
  const place = /^\d$/.test(key) ? `digit${key}` : `key${key}`;
  return !/^[a-z]$/.test(typed) && input.code.toLowerCase() === place;
}
