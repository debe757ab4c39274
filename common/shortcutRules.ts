import { detectPlatform, normalizeAccelerator, type ShortcutPlatform, sameAccelerator } from './accelerators';
import { isShortcutId, type ShortcutBindings, type ShortcutRoute, shortcutsById } from './shortcutDefinitions';

/**
 * Keys that the user can't choose for a shortcut, because the system or other programs use them, for example to copy
 * and paste.
 */
const reserved = [
  'CommandOrControl+Q',
  'CommandOrControl+W',
  'CommandOrControl+X',
  'CommandOrControl+C',
  'CommandOrControl+V',
  'CommandOrControl+A',
  'CommandOrControl+Z',
  'CommandOrControl+M',
  'CommandOrControl+H',
  'CommandOrControl+K',
  'F11',
  'Alt+PrintScreen',
  'Alt+Shift+PrintScreen',
  'Super+PrintScreen',
];

export const isReservedAccelerator = (accelerator: string, platform: ShortcutPlatform = detectPlatform()): boolean =>
  reserved.some((keys) => sameAccelerator(accelerator, keys, platform));

/** Returns the id of another shortcut with the same keys, or null. */
export function findShortcutConflict(
  bindings: ShortcutBindings,
  id: string,
  accelerator: string,
  platform: ShortcutPlatform = detectPlatform(),
): string | null {
  if (!normalizeAccelerator(accelerator)) return null;
  const others = Object.keys(bindings).filter((other) => other !== id && isShortcutId(other));
  return others.find((other) => sameAccelerator(bindings[other] ?? '', accelerator, platform)) ?? null;
}

/** For each feature with shortcuts, true when the user may use the feature. */
export interface ShortcutGates {
  recorder: boolean;
  notepad: boolean;
}

export const ALL_SHORTCUT_GATES_OPEN: ShortcutGates = Object.freeze({ recorder: true, notepad: true });

const notepadRoutes: ShortcutRoute[] = ['notepad', 'quick-note', 'record-meeting'];

export function isShortcutGateOpen(id: string, gates: ShortcutGates): boolean {
  if (!isShortcutId(id)) return false;
  return notepadRoutes.includes(shortcutsById[id]?.route as ShortcutRoute) ? gates.notepad : gates.recorder;
}

export function filterShortcutsByGates(bindings: ShortcutBindings, gates: ShortcutGates): ShortcutBindings {
  const open = Object.entries(bindings).filter(
    ([id, accelerator]) => isShortcutGateOpen(id, gates) && accelerator !== undefined,
  );
  return Object.fromEntries(open);
}
