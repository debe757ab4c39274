/*
 * Connects a message from the host to the permissions dialog. Closing only clears `isOpen`; the
 * statuses stay, so the dialog remains mounted until the next message replaces them and opens it
 * again.
 */
import { useEffect, useState } from 'react';
import { platform } from '../foundation/platform/platform';
import { lazyView } from './lazyView';
import type { PermissionStatuses } from './PermissionsDialog';

const PermissionsDialog = lazyView(async () => (await import('./PermissionsDialog')).PermissionsDialog);

/** Opens the permissions dialog when the host asks for it. The dialog's code is loaded only then. */
export function PermissionsModal() {
  const [isOpen, setIsOpen] = useState(false);
  const [statuses, setStatuses] = useState<PermissionStatuses | null>(null);
  useEffect(
    () =>
      platform.ipc.on('show-permissions-dialog', (found: Partial<PermissionStatuses> | null) => {
        // A missing status, or a message without content, becomes 'unknown', which the dialog
        // shows as needing access.
        setStatuses({ mic: found?.mic ?? 'unknown', screen: found?.screen ?? 'unknown' });
        setIsOpen(true);
      }),
    [],
  );
  return statuses && <PermissionsDialog isOpen={isOpen} statuses={statuses} onClose={() => setIsOpen(false)} />;
}
