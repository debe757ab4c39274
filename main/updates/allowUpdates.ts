/*
 * Continues an update that waits in the phase `needs-password`: it hands the app to this user if
 * that is still needed, then starts the download. Only a declined password returns the update to
 * waiting.
 */
import { hostLog } from '../hostLog';
import { isUpdateSimulated } from './simulateUpdate';
import { needsOwnership, startFrameworkDownload } from './updateFramework';
import { updaterHost } from './updaterHost';
import { getUpdateState, setUpdateState } from './updateState';

async function takeOwnership(): Promise<'repaired' | 'cancelled' | 'failed'> {
  hostLog.info('[autoUpdater] "Allow updates" — asking once for an admin password');
  try {
    // Without `bundleOwnership` there is nothing to call, which counts as a failure.
    return (await updaterHost.bundleOwnership?.repair()) ?? 'failed';
  } catch (error) {
    hostLog.warn('[autoUpdater] handing the app to this user threw', error);
    return 'failed';
  }
}

/**
 * Makes updates possible on macOS when this user doesn't own the app. Called when the user agrees to enter an
 * administrator's password once.
 */
export async function allowUpdates(): Promise<void> {
  if (getUpdateState().phase !== 'needs-password') return;
  if (isUpdateSimulated()) {
    hostLog.info('[autoUpdater] allow updates (simulated — nothing to hand over)');
    return;
  }
  // Set before the password dialog opens, so a second call meanwhile ends at the first check and
  // opens no second dialog.
  setUpdateState({ phase: 'downloading', progress: null, error: null });
  if (needsOwnership()) {
    const outcome = await takeOwnership();
    // The dialog can stay open for long. If the phase has changed meanwhile, this call must not
    // overwrite it.
    if (getUpdateState().phase !== 'downloading') return;
    if (outcome === 'cancelled') {
      hostLog.info('[autoUpdater] admin password declined — the update waits for "Allow updates"');
      setUpdateState({ phase: 'needs-password' });
      return;
    }
    if (outcome === 'failed') {
      hostLog.warn("[autoUpdater] couldn't hand the app to this user — Squirrel will ask for the password");
    } else hostLog.info("[autoUpdater] the app is this user's now — updates need no password");
  }
  startFrameworkDownload();
}
