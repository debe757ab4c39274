import { normalizeAccelerator } from '../../common/accelerators';
import { registeredShortcutIds, type ShortcutBindings, shortcutsById } from '../../common/shortcutDefinitions';
import { hostLog } from '../hostLog';
import { fireShortcut } from './fireShortcut';
import {
  getHeldShortcuts,
  probeShortcut,
  registerShortcut,
  type ShortcutStatus,
  unregisterShortcut,
} from './heldShortcuts';

let lastAppliedShortcuts: ShortcutBindings = {};
let screenRecordingLive = false;
let shortcutsChangedListener: () => void = () => {};

export function setShortcutsChangedListener(listener: () => void): void {
  shortcutsChangedListener = listener;
}

function notifyShortcutsChanged(): void {
  try {
    shortcutsChangedListener();
  } catch (error) {
    hostLog.warn(`[globalShortcuts] shortcuts-changed listener threw: ${(error as Error)?.message ?? error}`);
  }
}

/**
 * Registers the shortcuts with the system, but those for a recording only while one is running. Returns the status of
 * each shortcut.
 */
export function applyShortcuts(bindings: ShortcutBindings): Record<string, ShortcutStatus> {
  lastAppliedShortcuts = { ...bindings };
  const before = getHeldShortcuts();
  const wanted = registeredShortcutIds.map((id) => {
    const accelerator = normalizeAccelerator(bindings[id]);
    const isStandby = shortcutsById[id]?.route === 'recording' && !screenRecordingLive;
    return { id, accelerator, isStandby, isKept: !isStandby && accelerator !== '' && accelerator === before[id] };
  });
  // Releases all changed shortcuts before registering the new ones. Otherwise, the user couldn't swap the shortcuts of
  // two actions.
  for (const { id, isKept } of wanted) if (!isKept) unregisterShortcut(id);
  const statuses = wanted.map(({ id, accelerator, isStandby, isKept }): [string, ShortcutStatus] => {
    if (isKept) return [id, 'registered'];
    return [id, isStandby ? probeShortcut(id, accelerator) : registerShortcut(id, accelerator, () => fireShortcut(id))];
  });
  notifyShortcutsChanged();
  return Object.fromEntries(statuses);
}

/**
 * Called when a screen recording starts or ends. The shortcuts that control the recording are registered only while it
 * runs.
 */
export function setScreenRecordingLive(on: boolean): void {
  if (on === screenRecordingLive) return;
  screenRecordingLive = on;
  applyShortcuts(lastAppliedShortcuts);
}
