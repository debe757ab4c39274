/*
 * Defines the shortcuts in one table and derives from it a lookup by id, the list of ids to
 * register and the default keys for a platform. The derived constants are computed once, when the
 * module loads, so they must stay below the table. For default keys, each definition passes
 * through the platform choice and then `normalizeAccelerator`, and ends up in an object keyed by
 * shortcut id. The maps of legacy keys and recording commands are written by hand with the same
 * ids, so a renamed id must be changed there too.
 */
import { detectPlatform, normalizeAccelerator, type ShortcutPlatform } from './accelerators';

/** The feature that handles a shortcut. */
export type ShortcutRoute = 'capture' | 'recording' | 'notepad' | 'quick-note' | 'record-meeting';

/**
 * One row of the table. The fields are independent of each other: `dictation.start` has the
 * category `notepad`, and `clips.recordStop` has the category `recording`, so none of them can be
 * worked out from the prefix of the id.
 */
interface ShortcutDefinition {
  /** The keys that the user chooses for the shortcut are stored under this ID. */
  id: string;
  /**
   * A plain string applies to every platform. In an object, `win32` may be left out, and Windows
   * then uses `default`, as do platforms other than macOS and Windows.
   */
  defaultAccelerator: string | { darwin: string; win32?: string; default: string };
  category: 'clips' | 'recording' | 'notepad';
  /**
   * Also decides which gate applies in `isShortcutGateOpen`: routes listed there as notepad routes
   * need the notepad gate, and all others fall under the recorder gate. A new notepad route must
   * therefore be added to that list as well.
   */
  route: ShortcutRoute;
  /**
   * Key of the translated label, not the label itself.
   */
  labelKey: string;
  /**
   * True when the host registers the shortcut with the operating system, so that it works in every program. Shortcuts
   * that aren't registered have no effect.
   */
  registered: boolean;
}

/** Accelerators by shortcut id. An empty text means that the shortcut has no keys. */
export type ShortcutBindings = Record<string, string>;

/** The shortcuts that the user can change, and a few that aren't `registered`. */
export const shortcutDefinitions: readonly ShortcutDefinition[] = [
  {
    id: 'clips.captureVideo',
    defaultAccelerator: {
      darwin: 'CommandOrControl+Shift+V',
      win32: 'Shift+PrintScreen',
      default: 'CommandOrControl+Shift+V',
    },
    category: 'clips',
    route: 'capture',
    labelKey: 'shortcut_clips_capture_video',
    registered: true,
  },
  {
    id: 'clips.captureRegion',
    defaultAccelerator: {
      darwin: 'CommandOrControl+Shift+R',
      win32: 'CommandOrControl+PrintScreen',
      default: 'CommandOrControl+Shift+R',
    },
    category: 'clips',
    route: 'capture',
    labelKey: 'shortcut_clips_capture_region',
    registered: true,
  },
  {
    id: 'clips.captureWindow',
    defaultAccelerator: {
      darwin: 'CommandOrControl+Shift+E',
      win32: 'CommandOrControl+Alt+PrintScreen',
      default: 'CommandOrControl+Shift+E',
    },
    category: 'clips',
    route: 'capture',
    labelKey: 'shortcut_clips_capture_window',
    registered: true,
  },
  {
    id: 'clips.captureScreen',
    defaultAccelerator: {
      darwin: 'CommandOrControl+Shift+L',
      win32: 'CommandOrControl+Shift+PrintScreen',
      default: 'CommandOrControl+Shift+L',
    },
    category: 'clips',
    route: 'capture',
    labelKey: 'shortcut_clips_capture_screen',
    registered: true,
  },
  {
    id: 'clips.recordResume',
    defaultAccelerator: {
      darwin: 'Control+Shift+R',
      win32: 'CommandOrControl+Alt+Shift+R',
      default: 'Control+Alt+Shift+R',
    },
    category: 'recording',
    route: 'recording',
    labelKey: 'shortcut_clips_record_resume',
    registered: true,
  },
  {
    id: 'clips.recordPause',
    defaultAccelerator: { darwin: 'Control+Shift+P', win32: 'CommandOrControl+Alt+Shift+P', default: 'Control+Alt+P' },
    category: 'recording',
    route: 'recording',
    labelKey: 'shortcut_clips_record_pause',
    registered: true,
  },
  {
    id: 'clips.recordStop',
    defaultAccelerator: { darwin: 'Control+Shift+D', win32: 'CommandOrControl+Alt+Shift+D', default: 'Control+Alt+D' },
    category: 'recording',
    route: 'recording',
    labelKey: 'shortcut_clips_record_stop',
    registered: true,
  },
  {
    id: 'clips.recordCamera',
    defaultAccelerator: 'CommandOrControl+Shift+W',
    category: 'clips',
    route: 'capture',
    labelKey: 'shortcut_clips_record_camera',
    registered: false,
  },
  {
    id: 'clips.areaPreset1',
    defaultAccelerator: 'CommandOrControl+Alt+1',
    category: 'clips',
    route: 'capture',
    labelKey: 'shortcut_clips_area_preset_1',
    registered: false,
  },
  {
    id: 'clips.areaPreset2',
    defaultAccelerator: 'CommandOrControl+Alt+2',
    category: 'clips',
    route: 'capture',
    labelKey: 'shortcut_clips_area_preset_2',
    registered: false,
  },
  {
    id: 'clips.areaPreset3',
    defaultAccelerator: 'CommandOrControl+Alt+3',
    category: 'clips',
    route: 'capture',
    labelKey: 'shortcut_clips_area_preset_3',
    registered: false,
  },
  {
    id: 'clips.areaPreset4',
    defaultAccelerator: 'CommandOrControl+Alt+4',
    category: 'clips',
    route: 'capture',
    labelKey: 'shortcut_clips_area_preset_4',
    registered: false,
  },
  {
    id: 'dictation.start',
    defaultAccelerator: {
      darwin: 'CommandOrControl+Shift+D',
      win32: 'CommandOrControl+Alt+Shift+V',
      default: 'CommandOrControl+Shift+D',
    },
    category: 'notepad',
    route: 'notepad',
    labelKey: 'shortcut_notepad_voice_note',
    registered: true,
  },
  {
    id: 'notepad.quickNote',
    defaultAccelerator: { darwin: 'Control+Alt+N', win32: 'CommandOrControl+Alt+Shift+Q', default: 'Control+Alt+N' },
    category: 'notepad',
    route: 'quick-note',
    labelKey: 'shortcut_notepad_quick_note',
    registered: true,
  },
  {
    id: 'notepad.recordMeeting',
    defaultAccelerator: { darwin: 'Control+Alt+R', win32: 'CommandOrControl+Alt+Shift+M', default: 'Control+Alt+R' },
    category: 'notepad',
    route: 'record-meeting',
    labelKey: 'shortcut_notepad_record_meeting',
    registered: true,
  },
];

/**
 * Ids must be unique, because a later definition with the same id would silently replace the
 * earlier one here. The object inherits from `Object.prototype`, so check unknown ids with
 * `isShortcutId` before a lookup.
 */
export const shortcutsById: Readonly<Record<string, ShortcutDefinition>> = Object.fromEntries(
  shortcutDefinitions.map((definition) => [definition.id, definition]),
);

/**
 * Keeps the order of the table. The camera shortcut and the four area presets are left out, which
 * leaves 10 of the 15 ids.
 */
export const registeredShortcutIds: readonly string[] = shortcutDefinitions
  .filter(({ registered }) => registered)
  .map(({ id }) => id);

/** The default keys on Windows in earlier versions. After an update, users can restore them. */
export const legacyShortcutDefaults: Readonly<Record<string, string>> = {
  'clips.captureVideo': 'CommandOrControl+Shift+V',
  'clips.captureRegion': 'CommandOrControl+Shift+R',
  'clips.captureWindow': 'CommandOrControl+Shift+E',
  'clips.captureScreen': 'CommandOrControl+Shift+L',
  'clips.recordPause': 'Control+Alt+P',
  'clips.recordStop': 'Control+Alt+D',
  'dictation.start': 'CommandOrControl+Shift+D',
  'notepad.quickNote': 'Control+Alt+N',
  'notepad.recordMeeting': 'Control+Alt+R',
};

/** The command that a shortcut sends to the running recording, keyed by shortcut id. */
export const recordingCommands: Readonly<Record<string, 'resume' | 'pause' | 'stop'>> = {
  'clips.recordResume': 'resume',
  'clips.recordPause': 'pause',
  'clips.recordStop': 'stop',
};

/**
 * `Object.hasOwn` rejects inherited names such as `constructor`, which a plain lookup or `in`
 * would accept. The result is a plain boolean, so it doesn't narrow the type of `id` for the
 * caller.
 */
export const isShortcutId = (id: unknown): boolean => typeof id === 'string' && Object.hasOwn(shortcutsById, id);

/**
 * Picks the raw keys for one platform, without normalizing them.
 */
function platformDefaultAccelerator(
  accelerator: ShortcutDefinition['defaultAccelerator'],
  platform: ShortcutPlatform = detectPlatform(),
): string {
  if (typeof accelerator === 'string') return accelerator;
  if (platform === 'darwin') return accelerator.darwin;
  // The left side is false on other platforms and undefined when `win32` is missing, and both lead
  // to `default`. For `clips.recordPause`, Windows gets `CommandOrControl+Alt+Shift+P` and Linux
  // gets `Control+Alt+P`.
  return (platform === 'win32' && accelerator.win32) || accelerator.default;
}

/**
 * Covers every definition, including those that aren't registered, so filter by
 * `registeredShortcutIds` where only working shortcuts matter. Each call builds a new object, so
 * changing the result doesn't affect later calls.
 */
export function defaultShortcutBindings(platform: ShortcutPlatform = detectPlatform()): ShortcutBindings {
  const bindings = shortcutDefinitions.map(({ id, defaultAccelerator }) => [
    id,
    normalizeAccelerator(platformDefaultAccelerator(defaultAccelerator, platform)),
  ]);
  return Object.fromEntries(bindings);
}
