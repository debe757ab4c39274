/*
 * Tests the path from a set of bindings to registered system shortcuts, and from a fired shortcut
 * to the calls on its host. An in-memory map stands in for Electron's `globalShortcut`, and the
 * host functions record their calls in `told`. The tested modules keep their state between tests,
 * so it is reset before each one.
 */
import { globalShortcut } from 'electron';
import { beforeEach, expect, it, vi } from 'vitest';
import { defaultShortcutBindings } from '../../common/shortcutDefinitions';
import { applyShortcuts, setScreenRecordingLive } from './applyShortcuts';
import { fireShortcut, setShortcutHost } from './fireShortcut';
import { getHeldShortcuts, unregisterAllShortcuts } from './heldShortcuts';

/**
 * Vitest moves `vi.mock` above the imports, so the variables that its factory uses must be hoisted
 * too.
 */
const taken = vi.hoisted(() => new Map<string, () => void>());
const others = vi.hoisted(() => new Set<string>());
vi.mock('electron', () => ({
  globalShortcut: {
    register: vi.fn((keys: string, fire: () => void) => {
      if (keys.endsWith('Nonsense')) throw new Error('no such key');
      // Refuses keys that the app itself holds as well, so a swap succeeds only if both old
      // shortcuts are released first.
      if (others.has(keys) || taken.has(keys)) return false;
      taken.set(keys, fire);
      return true;
    }),
    unregister: (keys: string) => taken.delete(keys),
  },
}));

const told: unknown[][] = [];
const tell =
  (name: string, result?: boolean) =>
  (...values: unknown[]) => {
    told.push([name, ...values]);
    return result as never;
  };

beforeEach(() => {
  // Must come before `unregisterAllShortcuts`, because ending a recording applies the last
  // bindings again and so registers shortcuts.
  setScreenRecordingLive(false);
  unregisterAllShortcuts();
  others.clear();
  told.length = 0;
  setShortcutHost({
    showMainWindow: tell('show'),
    ensureMainWindow: tell('ensure', true),
    sendToRenderer: tell('send'),
    dispatchRecordingCommand: tell('recording', true),
    toggleQuickNote: tell('quickNote'),
  });
});

it('when shortcuts are applied, the result shows for each one whether it could be registered', () => {
  others.add('Control+A');
  // 'Control+Alt' has no key besides its modifiers. The status 'unassigned' shows that it was
  // normalized to an empty string.
  const statuses = applyShortcuts({
    'clips.captureRegion': 'ctrl+a',
    'clips.captureScreen': 'ctrl+Nonsense',
    'notepad.quickNote': 'Control+Alt',
    'dictation.start': 'ctrl+d',
    'clips.recordStop': 'ctrl+s',
  });
  expect(statuses).toMatchObject({
    'clips.captureRegion': 'conflict',
    'clips.captureScreen': 'invalid',
    'notepad.quickNote': 'unassigned',
    'dictation.start': 'registered',
    'clips.recordStop': 'standby',
  });
  // The shortcut with the status 'standby' is missing here, because `probeShortcut` releases the
  // keys at once.
  expect(getHeldShortcuts()).toEqual({ 'dictation.start': 'Control+D' });
});

it('when the user swaps two shortcuts, only these two are registered again', () => {
  applyShortcuts({
    'clips.captureRegion': 'Control+A',
    'clips.captureScreen': 'Control+B',
    'dictation.start': 'Alt+D',
  });
  vi.mocked(globalShortcut.register).mockClear();
  const statuses = applyShortcuts({
    'clips.captureRegion': 'Control+B',
    'clips.captureScreen': 'Control+A',
    'dictation.start': 'alt+d',
  });
  // All three count as registered, although only two are registered anew: 'alt+d' is normalized to
  // the held 'Alt+D', so that shortcut is kept.
  expect(Object.values(statuses).filter((status) => status === 'registered')).toHaveLength(3);
  expect(vi.mocked(globalShortcut.register).mock.calls.map(([keys]) => keys)).toEqual(['Control+B', 'Control+A']);
});

it('registers the shortcuts for a recording only while one is running', () => {
  applyShortcuts(defaultShortcutBindings('linux'));
  const stop = 'Control+Alt+D';
  expect(taken.has(stop)).toBe(false);
  setScreenRecordingLive(true);
  // Runs the registered callback, as if the user had pressed the keys. If nothing is registered,
  // `told` stays empty and the next check fails.
  taken.get(stop)?.();
  expect(told).toEqual([['recording', 'stop']]);
  setScreenRecordingLive(false);
  expect(taken.has(stop)).toBe(false);
});

it.each([
  ['notepad.quickNote', [['quickNote', 'shortcut:notepad.quickNote']]],
  ['clips.captureRegion', [['ensure'], ['send', 'clips:hotkey', { action: 'clips.captureRegion' }]]],
  [
    'dictation.start',
    [
      ['show', 'shortcut:dictation.start'],
      ['send', 'dictation:hotkey'],
    ],
  ],
  [
    'notepad.recordMeeting',
    [
      ['show', 'shortcut:notepad.recordMeeting'],
      ['send', 'dock:action', { action: 'record-meeting' }],
    ],
  ],
  ['constructor', []],
])('the shortcut %s runs its action, unless the shortcut is unknown', (id, expected) => {
  // Every plain object inherits `constructor`, so this ID would get past a lookup that doesn't
  // check for own properties.
  fireShortcut(id);
  expect(told).toEqual(expected);
});
