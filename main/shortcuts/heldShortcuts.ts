import { globalShortcut } from 'electron';
import { hostLog } from '../hostLog';

/** "standby" means that a shortcut for recordings is available, and will be registered when a recording starts. */
export type ShortcutStatus = 'registered' | 'conflict' | 'invalid' | 'unassigned' | 'standby';

const held = new Map<string, string>();

/** Returns the registered shortcuts, keyed by their ID. */
export const getHeldShortcuts = (): Record<string, string> => Object.fromEntries(held);

export function unregisterShortcut(id: string): void {
  const accelerator = held.get(id);
  held.delete(id);
  try {
    if (accelerator) globalShortcut.unregister(accelerator);
  } catch {
    // `unregister` fails only when the system has already released the shortcut, for example while the app quits.
  }
}

export function unregisterAllShortcuts(): void {
  for (const id of [...held.keys()]) unregisterShortcut(id);
}

function take(id: string, accelerator: string, fire: () => void): 'taken' | 'refused' | 'invalid' {
  try {
    return globalShortcut.register(accelerator, fire) ? 'taken' : 'refused';
  } catch (error) {
    hostLog.warn(`[globalShortcuts] ${id}: register('${accelerator}') threw: ${(error as Error)?.message ?? error}`);
    return 'invalid';
  }
}

export function registerShortcut(id: string, accelerator: string, fire: () => void): ShortcutStatus {
  if (!accelerator) return 'unassigned';
  const outcome = take(id, accelerator, fire);
  if (outcome === 'invalid') return outcome;
  if (outcome === 'refused') {
    hostLog.warn(`[globalShortcuts] ${id}: ${accelerator} NOT registered — likely owned by another app`);
    return 'conflict';
  }
  held.set(id, accelerator);
  hostLog.debug(`[globalShortcuts] ${id}: registered ${accelerator}`);
  return 'registered';
}

/** Checks whether a shortcut is available, without keeping it registered. */
export function probeShortcut(id: string, accelerator: string): ShortcutStatus {
  if (!accelerator) return 'unassigned';
  const outcome = take(id, accelerator, () => {});
  if (outcome === 'invalid') return outcome;
  if (outcome === 'refused') {
    hostLog.warn(`[globalShortcuts] ${id}: ${accelerator} is held by another app`);
    return 'conflict';
  }
  globalShortcut.unregister(accelerator);
  return 'standby';
}
