import { z } from 'zod';
import { isShortcutId } from '../../common/shortcutDefinitions';
import { handlePageRequest } from '../ipc/pageMessages';
import { applyShortcuts } from './applyShortcuts';

const bindings = z.record(z.string(), z.unknown()).catch({});

/**
 * Installs the handler for the shortcuts that the user has set. The main window sends them when it loads and after each
 * change.
 */
export function installShortcutHandlers(): void {
  handlePageRequest('shortcuts:apply', z.tuple([bindings]), (_event, given) =>
    applyShortcuts(
      Object.fromEntries(
        Object.entries(given).filter(
          (entry): entry is [string, string] => isShortcutId(entry[0]) && typeof entry[1] === 'string',
        ),
      ),
    ),
  );
}
