import { platform } from '../../foundation/platform/platform';
import { syncShortcutsToMain } from './syncShortcutsToMain';

/**
 * Disables all shortcuts until `applyShortcuts` is called, because the page does not receive keys that the host has
 * registered.
 */
export const releaseShortcuts = (): void => void platform.ipc.invoke('shortcuts:apply', {});

export const applyShortcuts = () =>
  syncShortcutsToMain(
    async (bindings) => (await platform.ipc.invoke('shortcuts:apply', bindings)) as Record<string, unknown> | null,
  );
