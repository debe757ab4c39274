import { useEffect, useState } from 'react';
import { afterFirstPaint } from '../foundation/afterPaint';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';

const statuses = ['not-determined', 'denied', 'authorized', 'provisional', 'unknown'] as const;
type NotificationPermissionStatus = (typeof statuses)[number];

async function readStatus(): Promise<NotificationPermissionStatus> {
  try {
    const response = await platform.ipc.invoke('notificationPermission:getStatus');
    return statuses.find((status) => status === response) ?? 'unknown';
  } catch (failure) {
    log.error('[useNotificationPermission/getStatus]', (failure as Error)?.message);
    return 'unknown';
  }
}

async function openSettings(): Promise<void> {
  try {
    await platform.ipc.invoke('notificationPermission:openSettings');
  } catch (failure) {
    log.error('[useNotificationPermission/openSettings]', (failure as Error)?.message);
  }
}

/**
 * Returns whether the system allows notifications. Checks this again when the window gets the focus, because the user
 * may have changed it in the system's settings.
 */
export function useNotificationPermission() {
  const [status, setStatus] = useState<NotificationPermissionStatus>('unknown');
  useEffect(() => {
    const read = () => void readStatus().then(setStatus);
    const stop = afterFirstPaint(read);
    addEventListener('focus', read);
    return () => {
      stop();
      removeEventListener('focus', read);
    };
  }, []);
  return { status, openSettings };
}
