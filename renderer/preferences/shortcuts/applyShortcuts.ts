import { platform } from '../../foundation/platform/platform';
import { syncShortcutsToMain } from './syncShortcutsToMain';

/**
 * Disables all shortcuts until `applyShortcuts` is called. Otherwise, the page would not receive their keys when the
 * user sets a shortcut.
 */
export const releaseShortcuts = (): void => void platform.ipc.invoke('shortcuts:apply', {});

export const applyShortcuts = () =>
  syncShortcutsToMain(
    async (bindings) => (await platform.ipc.invoke('shortcuts:apply', bindings)) as Record<string, unknown> | null,
  );
