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

function tellChange(): void {
  try {
    shortcutsChangedListener();
  } catch (error) {
    hostLog.warn(`[globalShortcuts] shortcuts-changed listener threw: ${(error as Error)?.message ?? error}`);
  }
}

/** Takes the keys of a whole set, and tells for each shortcut whether the system gave them. */
export function applyShortcuts(bindings: ShortcutBindings): Record<string, ShortcutStatus> {
  lastAppliedShortcuts = { ...bindings };
  const before = getHeldShortcuts();
  const wanted = registeredShortcutIds.map((id) => {
    const accelerator = normalizeAccelerator(bindings[id]);
    const isStandby = shortcutsById[id]?.route === 'recording' && !screenRecordingLive;
    return { id, accelerator, isStandby, isKept: !isStandby && accelerator !== '' && accelerator === before[id] };
  });
  // All old keys are let go before new ones are taken, so that two shortcuts can exchange theirs.
  for (const { id, isKept } of wanted) if (!isKept) unregisterShortcut(id);
  const statuses = wanted.map(({ id, accelerator, isStandby, isKept }): [string, ShortcutStatus] => {
    if (isKept) return [id, 'registered'];
    return [id, isStandby ? probeShortcut(id, accelerator) : registerShortcut(id, accelerator, () => fireShortcut(id))];
  });
  tellChange();
  return Object.fromEntries(statuses);
}

/** The controls of a recording have their keys only while one runs. */
export function setScreenRecordingLive(on: boolean): void {
  if (on === screenRecordingLive) return;
  screenRecordingLive = on;
  applyShortcuts(lastAppliedShortcuts);
}
