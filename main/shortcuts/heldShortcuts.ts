import { globalShortcut } from 'electron';
import { hostLog } from '../hostLog';

/**
 * "standby": a recording's control outside a recording. Its keys are free, and are taken when one starts.
 */
export type ShortcutStatus = 'registered' | 'conflict' | 'invalid' | 'unassigned' | 'standby';

const held = new Map<string, string>();

/** Shortcut to the keys that the system gives us for it. */
export const getHeldShortcuts = (): Record<string, string> => Object.fromEntries(held);

export function unregisterShortcut(id: string): void {
  const accelerator = held.get(id);
  held.delete(id);
  try {
    if (accelerator) globalShortcut.unregister(accelerator);
  } catch {
    // Either way the keys are no longer ours.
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

/** Only asks whether the keys are free. */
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
