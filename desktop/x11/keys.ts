/** Modifier bits of the X protocol. */
const SHIFT = 1;
const CONTROL = 4;
const ALT = 8;
const SUPER = 64;

const modifiers: Record<string, number> = {
  shift: SHIFT,
  control: CONTROL,
  ctrl: CONTROL,
  commandorcontrol: CONTROL,
  cmdorctrl: CONTROL,
  alt: ALT,
  option: ALT,
  super: SUPER,
  meta: SUPER,
};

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
  volumeup: 0x1008ff13,
  volumedown: 0x1008ff11,
  volumemute: 0x1008ff12,
  medianexttrack: 0x1008ff17,
  mediaprevioustrack: 0x1008ff16,
  mediastop: 0x1008ff15,
  mediaplaypause: 0x1008ff14,
};

const FIRST_FUNCTION_KEY = 0xffbe;

export interface KeyCombination {
  modifiers: number;
  keysym: number;
}

/** Reads an accelerator such as "Control+Shift+K"; throws on one that names no key. */
export function parseKeyCombination(accelerator: string): KeyCombination {
  // "Control++" means the plus sign itself.
  const parts = accelerator.replace(/\+\+$/, '+Plus').split('+');
  const key = (parts.pop() ?? '').toLowerCase();
  const bits = parts.map((part) => modifiers[part.trim().toLowerCase()]);
  const functionKey = /^f(\d{1,2})$/.exec(key);
  const keysym = functionKey
    ? FIRST_FUNCTION_KEY + Number(functionKey[1]) - 1
    : (namedKeys[key] ?? (key.length === 1 ? key.charCodeAt(0) : undefined));
  if (keysym === undefined || bits.includes(undefined)) {
    throw new TypeError(`Error processing argument at index 0, conversion failure from ${accelerator}`);
  }
  return { keysym, modifiers: bits.reduce<number>((all, bit) => all | (bit ?? 0), 0) };
}
