import { syncShortcutsToMain } from '../../composer/clips/syncShortcutsToMain';
import { platform } from '../../foundation/platform/platform';

/** Brings the stored shortcuts into force. */
export const applyShortcuts = () =>
  syncShortcutsToMain(
    async (bindings) => (await platform.ipc.invoke('shortcuts:apply', bindings)) as Record<string, unknown> | null,
  );
