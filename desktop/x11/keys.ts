/** The bits that the X protocol uses for modifier keys. */
export const SHIFT = 1;
const CONTROL = 4;
const ALT = 8;
const SUPER = 64;
const ALT_GR = 128;

/**
 * Names are in lower case because the accelerator is converted before the lookup. Several names
 * share a bit, so "Ctrl+A" and "CmdOrCtrl+A" give the same combination.
 */
const modifiers: Record<string, number> = {
  shift: SHIFT,
  control: CONTROL,
  ctrl: CONTROL,
  commandorcontrol: CONTROL,
  cmdorctrl: CONTROL,
  alt: ALT,
  option: ALT,
  altgr: ALT_GR,
  super: SUPER,
  meta: SUPER,
  command: SUPER,
  cmd: SUPER,
};

/**
 * Keysyms of keys that have a name instead of a single character. "plus" is needed because "+"
 * separates the parts of an accelerator.
 */
const namedKeys: Record<string, number> = {
  space: 0x20,
  plus: 0x2b,
  backspace: 0xff08,
  tab: 0xff09,
  return: 0xff0d,
  enter: 0xff0d,
  escape: 0xff1b,
  esc: 0xff1b,
  delete: 0xffff,
  insert: 0xff63,
  home: 0xff50,
  left: 0xff51,
  up: 0xff52,
  right: 0xff53,
  down: 0xff54,
  pageup: 0xff55,
  pagedown: 0xff56,
  end: 0xff57,
  printscreen: 0xff61,
  capslock: 0xffe5,
  numlock: 0xff7f,
  scrolllock: 0xff14,
  volumeup: 0x1008ff13,
  volumedown: 0x1008ff11,
  volumemute: 0x1008ff12,
  medianexttrack: 0x1008ff17,
  mediaprevioustrack: 0x1008ff16,
  mediastop: 0x1008ff15,
  mediaplaypause: 0x1008ff14,
  numdec: 0xffae,
  numadd: 0xffab,
  numsub: 0xffad,
  nummult: 0xffaa,
  numdiv: 0xffaf,
};

const FIRST_FUNCTION_KEY = 0xffbe;
const FIRST_PAD_DIGIT = 0xffb0;

/**
 * Expects a trimmed name in lower case. Returns undefined for an unknown key, which the parser
 * turns into an error.
 */
function keysymOf(key: string): number | undefined {
  // Allows F1 to F24 and the digits of the number pad. The keysyms of each group are consecutive:
  // "f5" gives 0xffbe + 5 - 1 = 0xffc2, and "num7" gives 0xffb0 + 7 = 0xffb7.
  const [, functionKey, padDigit] = /^f([1-9]|1\d|2[0-4])$|^num([0-9])$/.exec(key) ?? [];
  if (functionKey) return FIRST_FUNCTION_KEY + Number(functionKey) - 1;
  if (padDigit) return FIRST_PAD_DIGIT + Number(padDigit);
  // For printable ASCII characters, the keysym equals the character code, so "k" gives 0x6b.
  return namedKeys[key] ?? (/^[\x21-\x7e]$/.test(key) ? key.charCodeAt(0) : undefined);
}

export interface KeyCombination {
  modifiers: number;
  keysym: number;
}

/** Parses an accelerator such as "Control+Shift+K". Throws an error if it is invalid. */
export function parseKeyCombination(accelerator: string): KeyCombination {
  // In "Control++", the key is the plus sign.
  const parts = accelerator.replace(/\+\+$/, '+Plus').toLowerCase().split('+');
  // `pop` also removes the key from `parts`, so that only modifiers are left for the next step.
  const keysym = keysymOf((parts.pop() ?? '').trim());
  const bits = parts.map((part) => modifiers[part.trim()]);
  if (keysym === undefined || bits.includes(undefined)) {
    throw new TypeError(`Error processing argument at index 0, conversion failure from ${accelerator}`);
  }
  // Combining with OR makes order and repetition irrelevant: "Ctrl+Shift+K" and "Shift+Ctrl+K"
  // both give 4 | 1 = 5.
  return { keysym, modifiers: bits.reduce<number>((all, bit) => all | (bit ?? 0), 0) };
}
