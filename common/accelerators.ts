/*
 * Converts keyboard shortcuts between key presses, stored text and labels for the user. Text in
 * any accepted spelling is first split into modifiers and one key, and the functions that
 * normalize, compare and label shortcuts all build on that result. A key press takes a separate
 * path, from the physical key to the same standard spelling. Stored shortcuts can contain
 * CommandOrControl, which gets its platform meaning when they are compared or shown. A shortcut
 * without a key gives an empty string, or null for a key press.
 */
import { translateKeyNames } from './keyNames';

export type ShortcutPlatform = 'darwin' | 'win32' | 'linux';

/**
 * The names are in lower case, because parts are converted to lower case before the lookup.
 */
const modifierAliases: Record<string, string> = {
  commandorcontrol: 'CommandOrControl',
  cmdorctrl: 'CommandOrControl',
  command: 'Command',
  cmd: 'Command',
  meta: 'Command',
  super: 'Super',
  control: 'Control',
  ctrl: 'Control',
  alt: 'Alt',
  option: 'Alt',
  altgr: 'AltGr',
  shift: 'Shift',
};

const canonicalOrder = ['CommandOrControl', 'Command', 'Control', 'Alt', 'Shift'];
const macLabelOrder = ['Control', 'Alt', 'Shift', 'CommandOrControl', 'Command', 'Super'];

/** Sorts the modifier keys as in `order`. Keys that `order` doesn't contain come last. */
function inOrder(modifiers: readonly string[], order: readonly string[]): string[] {
  // Modifiers missing from the order share the last rank and keep their sequence, because sorting
  // is stable. Super is not in canonicalOrder, for example, so it follows Shift.
  const rank = (modifier: string) => (order.includes(modifier) ? order.indexOf(modifier) : order.length);
  return [...modifiers].sort((a, b) => rank(a) - rank(b));
}

interface Runtime {
  process?: { platform?: string };
  navigator?: { userAgentData?: { platform?: string }; platform?: string };
}

export function detectPlatform(): ShortcutPlatform {
  const { process, navigator } = globalThis as unknown as Runtime;
  if (process?.platform) {
    // Any other system that reports a platform, such as FreeBSD, is treated as Linux.
    return process.platform === 'darwin' || process.platform === 'win32' ? process.platform : 'linux';
  }
  // Browsers give names such as "macOS" or "MacIntel", and "Windows" or "Win32", so the beginning
  // in lower case is enough.
  const name = (navigator?.userAgentData?.platform || navigator?.platform || '').toLowerCase();
  if (name.startsWith('mac')) return 'darwin';
  return name.startsWith('win') ? 'win32' : 'linux';
}

interface Accelerator {
  modifiers: string[];
  key: string;
}

/**
 * The last part that isn't a modifier becomes the key, and repeated modifiers are dropped. Because
 * "+" separates the parts, the plus key must be written as "Plus": "Control++" yields no key.
 */
function parseAccelerator(text: string | null | undefined): Accelerator {
  const modifiers: string[] = [];
  let key = '';
  for (const part of (text ?? '').split('+').map((written) => written.trim())) {
    if (!part) continue;
    const alias = part.toLowerCase();
    const modifier = Object.hasOwn(modifierAliases, alias) ? modifierAliases[alias] : undefined;
    // Single letters become capitals, so "v" equals "V". Longer names keep their spelling, so
    // their case matters in comparisons and label lookups.
    if (!modifier) key = part.length === 1 ? part.toUpperCase() : part;
    else if (!modifiers.includes(modifier)) modifiers.push(modifier);
  }
  return { modifiers, key };
}

/**
 * Returns a shortcut in its standard spelling, for example "Control+Shift+V" for "ctrl + shift + v". Empty when it has
 * only modifiers.
 */
export function normalizeAccelerator(text: string | null | undefined): string {
  const { modifiers, key } = parseAccelerator(text);
  return key ? [...inOrder(modifiers, canonicalOrder), key].join('+') : '';
}

/** Replaces `CommandOrControl` by the platform's key, so that accelerators can be compared. */
function resolve(text: string, platform: ShortcutPlatform): string {
  const { modifiers, key } = parseAccelerator(text);
  if (!key) return '';
  const meant = platform === 'darwin' ? 'Command' : 'Control';
  // The set removes a duplicate that the replacement can create: on Windows,
  // "CommandOrControl+Control+V" becomes "Control+V".
  const resolved = new Set(modifiers.map((modifier) => (modifier === 'CommandOrControl' ? meant : modifier)));
  return [...inOrder([...resolved], canonicalOrder), key].join('+');
}

export function sameAccelerator(a: string, b: string, platform: ShortcutPlatform = detectPlatform()): boolean {
  const keys = resolve(a, platform);
  // Two shortcuts without a key both resolve to an empty string and must not count as equal.
  return keys !== '' && keys === resolve(b, platform);
}

const keyLabels: Record<string, string> = {
  Left: '←',
  Up: '↑',
  Right: '→',
  Down: '↓',
  Delete: '⌫',
  Backspace: '⌫',
  Escape: 'Esc',
  Return: '↩',
  Enter: '↩',
  Plus: '+',
  PrintScreen: 'PrtSc',
};

const macSymbols: Record<string, string> = {
  Control: '⌃',
  Alt: '⌥',
  Shift: '⇧',
  Command: '⌘',
  CommandOrControl: '⌘',
  Super: '⌘',
};

const words: Record<string, string> = { Control: 'Ctrl', CommandOrControl: 'Ctrl', Command: 'Win', Super: 'Win' };

/** Returns a shortcut as text for the user, for example "Strg+Umschalt+V" in German, or "⇧⌘V" on a Mac. */
export function formatAcceleratorLabel(
  accelerator: string | null | undefined,
  platform: ShortcutPlatform = detectPlatform(),
  language?: string,
): string {
  const { modifiers, key } = parseAccelerator(accelerator);
  if (!key) return '';
  const label = Object.hasOwn(keyLabels, key) ? (keyLabels[key] as string) : key;
  if (platform === 'darwin') {
    return inOrder(modifiers, macLabelOrder)
      .map((modifier) => macSymbols[modifier] ?? modifier)
      .concat(label)
      .join('');
  }
  // Alt, Shift and AltGr have no entry in the table and keep their names until the translation.
  const held = inOrder(modifiers, canonicalOrder).map((modifier) => words[modifier] ?? modifier);
  return translateKeyNames([...held, label].join('+'), language);
}

export interface KeyPress {
  key: string;
  code: string;
  metaKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
}

const modifierKeys = ['Control', 'Meta', 'Alt', 'Shift', 'CapsLock', 'AltGraph', 'OS'];

const codeNames: Record<string, string> = {
  Space: 'Space',
  Enter: 'Return',
  NumpadEnter: 'Return',
  Tab: 'Tab',
  Backspace: 'Backspace',
  Delete: 'Delete',
  Home: 'Home',
  End: 'End',
  PageUp: 'PageUp',
  PageDown: 'PageDown',
  Insert: 'Insert',
  PrintScreen: 'PrintScreen',
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
  ArrowUp: 'Up',
  ArrowDown: 'Down',
  Minus: '-',
  Equal: '=',
  BracketLeft: '[',
  BracketRight: ']',
  Backslash: '\\',
  Semicolon: ';',
  Quote: "'",
  Backquote: '`',
  Comma: ',',
  Period: '.',
  Slash: '/',
};

/** Returns the name of a key by its position on the keyboard, so that a shortcut works with every layout. */
function keyNameOf(code: string): string | undefined {
  // Letters are in the first group and digits in the second: "KeyV" gives "V". "Digit7" and
  // "Numpad7" both give "7", so a shortcut doesn't distinguish them.
  const placed = /^(?:Key([A-Z])|(?:Digit|Numpad)(\d))$/.exec(code);
  if (placed) return placed[1] ?? placed[2];
  if (/^F(?:[1-9]|1\d|2[0-4])$/.test(code)) return code;
  return Object.hasOwn(codeNames, code) ? codeNames[code] : undefined;
}

/** Returns the accelerator for a key press. Null for keys that can't be a shortcut. */
export function acceleratorFromKeyEvent(event: KeyPress, platform: ShortcutPlatform = detectPlatform()): string | null {
  const key = modifierKeys.includes(event.key) ? undefined : keyNameOf(event.code);
  if (!key) return null;
  // A key alone, or with just Shift, is ordinary typing and therefore no shortcut. PrintScreen
  // types nothing, so Shift is enough for it.
  const isCombination = event.metaKey || event.ctrlKey || event.altKey || (event.shiftKey && key === 'PrintScreen');
  if (!isCombination) return null;
  const isMac = platform === 'darwin';
  // The main modifier of the platform is stored as CommandOrControl, so the shortcut carries over
  // to other systems. Ctrl+Shift+V gives "CommandOrControl+Shift+V" on Windows, but
  // "Control+Shift+V" on a Mac, where Control is a separate key. Modifiers that aren't held yield
  // false and are filtered out.
  const held = [
    event.metaKey && (isMac ? 'CommandOrControl' : 'Super'),
    event.ctrlKey && (isMac ? 'Control' : 'CommandOrControl'),
    event.altKey && 'Alt',
    event.shiftKey && 'Shift',
  ].filter((modifier) => typeof modifier === 'string');
  return [...inOrder(held, canonicalOrder), key].join('+');
}
