import { normalizeAccelerator, sameAccelerator } from '../../common/accelerators';
import { defaultShortcutBindings, isShortcutId, type ShortcutBindings } from '../../common/shortcutDefinitions';
import { getLocalPref, type LocalPref, setLocalPref } from './localPref';

/**
 * Returns the active shortcuts. If the user has chosen the keys of a default shortcut for another action, the default
 * is disabled.
 */
export function resolveShortcutBindings({ shortcuts }: Pick<LocalPref, 'shortcuts'>): ShortcutBindings {
  const bindings = defaultShortcutBindings();
  if (typeof shortcuts !== 'object' || !shortcuts) return bindings;
  const chosen = Object.entries(shortcuts).filter(([id, keys]) => isShortcutId(id) && typeof keys === 'string');
  for (const [id, keys] of chosen) bindings[id] = normalizeAccelerator(keys);
  const chosenIds = chosen.map(([id]) => id);
  for (const [id, keys] of Object.entries(bindings)) {
    const isTaken = chosenIds.some((other) => sameAccelerator(bindings[other] ?? '', keys));
    if (!chosenIds.includes(id) && isTaken) bindings[id] = '';
  }
  return bindings;
}

/**
 * Stores only the shortcuts that the user has changed. If another action uses the keys of a default shortcut, the
 * default isn't stored as disabled, so it works again when its keys are free.
 */
export function saveShortcutOverrides(bindings: ShortcutBindings, clearedId?: string): void {
  const defaults = defaultShortcutBindings();
  const stored = getLocalPref().shortcuts ?? {};
  const overrides = Object.entries(bindings)
    .filter(([id]) => isShortcutId(id))
    .map(([id, keys]) => [id, normalizeAccelerator(keys)] as const)
    .filter(([id, keys]) => keys !== defaults[id] && (keys || id === clearedId || Object.hasOwn(stored, id)));
  setLocalPref({ shortcuts: Object.fromEntries(overrides) });
}
