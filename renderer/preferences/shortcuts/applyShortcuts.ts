import { platform } from '../../foundation/platform/platform';
import { syncShortcutsToMain } from './syncShortcutsToMain';

/** Lets go of all keys until the next `applyShortcuts`: what the host holds, no page hears. */
export const releaseShortcuts = (): void => void platform.ipc.invoke('shortcuts:apply', {});

/** Brings the stored shortcuts into force. */
export const applyShortcuts = () =>
  syncShortcutsToMain(
    async (bindings) => (await platform.ipc.invoke('shortcuts:apply', bindings)) as Record<string, unknown> | null,
  );
