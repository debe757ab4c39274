import { detectPlatform, type ShortcutPlatform, sameAccelerator } from '../../common/accelerators';
import { legacyShortcutDefaults, type ShortcutBindings, shortcutDefinitions } from '../../common/shortcutDefinitions';
import { isShortcutGateOpen, type ShortcutGates } from '../../common/shortcutRules';
import type { AppThunk } from '../foundation/store/store';
import { getLocalPref, setLocalPref } from '../preferences/localPref';
import { resolveShortcutBindings } from '../preferences/shortcutOverrides';
import { applyShortcuts } from '../preferences/shortcuts/applyShortcuts';
import { windowsKeysChangeNoticed } from '../screencapture/requests/clipsSlice';

interface ChangedKeys {
  id: string;
  labelKey: string;
  /** The shortcut's current keys. Empty when it has none. */
  now: string;
  before: string;
}

const markWindowsKeysChangeAnswered = (): void => setLocalPref({ windowsKeysChangeAnswered: true });

/**
 * Some default shortcuts on Windows have changed. Shows a notice about this to users of an earlier version, until they
 * have chosen between the old and the new shortcuts.
 */
export const noteWindowsKeysChange =
  (storedVersion: string | null, system: ShortcutPlatform = detectPlatform()): AppThunk =>
  (dispatch) => {
    if (system !== 'win32' || getLocalPref().windowsKeysChangeAnswered === true) return;
    if (storedVersion) dispatch(windowsKeysChangeNoticed(true));
    else markWindowsKeysChangeAnswered();
  };

/**
 * Returns the shortcuts whose default keys have changed. Shortcuts for which the user has chosen the keys are left out.
 */
export function windowsKeysChangeRows(overrides: ShortcutBindings, gates: ShortcutGates): ChangedKeys[] {
  const bindings = resolveShortcutBindings({ shortcuts: overrides });
  return shortcutDefinitions
    .filter(({ id, registered }) => registered && isShortcutGateOpen(id, gates) && !Object.hasOwn(overrides, id))
    .flatMap(({ id, labelKey }) => {
      const before = legacyShortcutDefaults[id];
      return before ? [{ id, labelKey, now: bindings[id] ?? '', before }] : [];
    });
}

export const keepNewKeys = (): AppThunk => (dispatch) => {
  markWindowsKeysChangeAnswered();
  dispatch(windowsKeysChangeNoticed(false));
};

/** Restores the old keys of the given shortcuts, except for keys that another action uses now. */
export const keepOldKeys =
  (rows: readonly ChangedKeys[]): AppThunk =>
  (dispatch) => {
    const { shortcuts } = getLocalPref();
    const others = Object.entries(resolveShortcutBindings({ shortcuts })).filter(
      ([other]) => !rows.some(({ id }) => id === other),
    );
    const restored = rows
      .filter(({ before }) => !others.some(([, keys]) => keys && sameAccelerator(keys, before)))
      .map(({ id, before }) => [id, before]);
    setLocalPref({
      shortcuts: { ...shortcuts, ...Object.fromEntries(restored) },
      windowsKeysChangeAnswered: true,
    });
    dispatch(windowsKeysChangeNoticed(false));
    void dispatch(applyShortcuts());
  };
