/*
 * Checks shortcuts from their text form to the rules on whether one may be used. The tables cover
 * spelling, labels and key presses, and the last two tests cover comparison, conflicts, list sizes
 * and feature gates. Where a result depends on the platform, it is passed as an argument, so one
 * run covers macOS, Windows and Linux.
 */
import { describe, expect, it } from 'vitest';
import {
  acceleratorFromKeyEvent,
  formatAcceleratorLabel,
  type KeyPress,
  normalizeAccelerator,
  sameAccelerator,
} from './accelerators';
import { fixedShortcuts } from './fixedShortcuts';
import {
  defaultShortcutBindings,
  isShortcutId,
  registeredShortcutIds,
  shortcutDefinitions,
} from './shortcutDefinitions';
import { filterShortcutsByGates, findShortcutConflict, isReservedAccelerator } from './shortcutRules';

// Modifiers get a fixed order, the last of several keys wins (`Ctrl+K+J` gives `Control+J`), and
// text without a usable key, such as `Alt` alone, gives an empty string.
it.each([
  ['ctrl + shift + v', 'Control+Shift+V'],
  ['cmdorctrl+alt+shift+r', 'CommandOrControl+Alt+Shift+R'],
  ['Super+Alt+K', 'Alt+Super+K'],
  ['Ctrl+K+J', 'Control+J'],
  ['Control++', ''],
  ['Alt', ''],
  [undefined, ''],
])('the shortcut "%s" has the standard spelling "%s"', (text, expected) =>
  expect(normalizeAccelerator(text)).toBe(expected),
);

// The macOS label uses symbols without plus signs and puts Shift before Command, although the text
// has them the other way round. Polish shows the same modifier names as English.
it.each([
  ['CommandOrControl+Shift+V', 'darwin', 'de', '⇧⌘V'],
  ['CommandOrControl+Alt+PrintScreen', 'win32', 'en-US', 'Ctrl+Alt+PrtSc'],
  ['ctrl+return', 'linux', 'en-US', 'Ctrl+return'],
  ['CommandOrControl+Shift+PageUp', 'win32', 'de', 'Strg+Umschalt+Bild auf'],
  ['CommandOrControl+Shift+E', 'linux', 'fr', 'Ctrl+Maj+E'],
  ['CommandOrControl+Shift+V', 'win32', 'pl', 'Ctrl+Shift+V'],
] as const)('the shortcut %s on %s is shown in the language %s as %s', (text, platform, language, label) => {
  expect(formatAcceleratorLabel(text, platform, language)).toBe(label);
});

describe('a key press', () => {
  // `key` is `x` unless overridden, so the V in a result can only come from `code`.
  const press = (code: string, held: Partial<KeyPress> = {}): KeyPress => ({
    key: 'x',
    code,
    metaKey: false,
    ctrlKey: false,
    altKey: false,
    shiftKey: false,
    ...held,
  });

  // Shift alone is enough for PrintScreen but not for a letter, and a modifier pressed by itself
  // gives null.
  it.each([
    [press('KeyV', { metaKey: true, shiftKey: true }), 'darwin', 'CommandOrControl+Shift+V'],
    [press('KeyV', { ctrlKey: true, shiftKey: true }), 'win32', 'CommandOrControl+Shift+V'],
    [press('PrintScreen', { shiftKey: true }), 'win32', 'Shift+PrintScreen'],
    [press('PrintScreen'), 'win32', null],
    [press('KeyK', { shiftKey: true }), 'win32', null],
    [press('ControlLeft', { key: 'Control', ctrlKey: true }), 'win32', null],
    [press('F13', { altKey: true }), 'linux', 'Alt+F13'],
  ] as const)('the keys %j on %s become the accelerator %s', (event, platform, expected) => {
    expect(acceleratorFromKeyEvent(event, platform)).toBe(expected);
  });
});

// Two empty accelerators don't count as equal. On Windows, `Control` and `CommandOrControl` mean
// the same key, so the duplicate collapses.
it('detects equal accelerators, reserved accelerators and conflicts between shortcuts', () => {
  expect([sameAccelerator('', ''), sameAccelerator('Control+CommandOrControl+K', 'Ctrl+K', 'win32')]).toEqual([
    false,
    true,
  ]);
  expect([isReservedAccelerator('Control+Q', 'win32'), isReservedAccelerator('Control+Q', 'darwin')]).toEqual([
    true,
    false,
  ]);
  const bindings = defaultShortcutBindings('win32');
  // The result names the other shortcut that already holds the requested keys.
  expect(findShortcutConflict(bindings, 'clips.captureVideo', 'Control+Shift+PrintScreen', 'win32')).toBe(
    'clips.captureScreen',
  );
});

it("lists all shortcuts and filters them by the company's features", () => {
  expect([shortcutDefinitions.length, registeredShortcutIds.length, fixedShortcuts.length]).toEqual([15, 10, 40]);
  expect(defaultShortcutBindings('linux')).toMatchObject({
    'clips.recordPause': 'Control+Alt+P',
    'clips.recordCamera': 'CommandOrControl+Shift+W',
  });
  // Plain objects inherit `toString`, so a lookup with `in` would accept it as an id.
  expect(isShortcutId('toString')).toBe(false);
  // With the recorder off, the clips shortcuts disappear. `dictation.start` stays although no gate
  // is given for it.
  const left = filterShortcutsByGates(defaultShortcutBindings('linux'), { recorder: false, notepad: true });
  expect(Object.keys(left)).toEqual(['dictation.start', 'notepad.quickNote', 'notepad.recordMeeting']);
});
