import { useEffect, useEffectEvent } from 'react';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { log } from '../../foundation/log/log';
import { createSleepWakeWorker } from '../../server/connectivity/createSleepWakeWorker';

function startWorker(): Worker | null {
  try {
    return createSleepWakeWorker();
  } catch (failure) {
    log.error('[useSleepWakeWorker]', failure);
    return null;
  }
}

/** Calls `onWake` after the computer has slept. Does nothing in the desktop build, where the host reports this. */
export function useSleepWakeWorker(onWake: () => void): void {
  const wake = useEffectEvent(onWake);
  useEffect(() => {
    if (isDesktopBuild) return;
    const worker = startWorker();
    worker?.addEventListener('message', ({ data }) => {
      if (data === 'refreshall') wake();
    });
    return () => worker?.terminate();
  }, []);
}
