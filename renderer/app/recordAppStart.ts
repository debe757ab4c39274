import { compareSemver } from '../../common/semver';
import { afterFirstPaint } from '../foundation/afterPaint';
import { getAppVersion, isDesktopBuild } from '../foundation/identity/appIdentity';
import { KV } from '../foundation/KV';
import { log } from '../foundation/log/log';
import { getMachineId } from '../foundation/platform/getMachineId';
import { platform } from '../foundation/platform/platform';
import { AppNav } from '../foundation/session/AppNav';
import type { AppThunk } from '../foundation/store/store';
import { updatedNoticeShown } from '../updates/appUpdateSlice';
import { noteWindowsKeysChange } from '../updates/windowsKeysChange';

/** Shows a notice when the app was updated since its last run. */
const noteAppVersion =
  (stored: string | null, running: string): AppThunk =>
  (dispatch) => {
    if (stored && compareSemver(running, stored) === 1) dispatch(updatedNoticeShown(running));
  };

/**
 * Switches on "start at login" on the first run. After an update, sets it again to its current value. On Windows, this
 * also renews the settings file that a separate service reads.
 */
async function updateStartAtLogin(stored: string | null, running: string): Promise<void> {
  if (!stored) {
    platform.ipc.send('set-login-item-setting', { openAtLogin: true, firstRun: true });
    return;
  }
  if (stored === running) return;
  try {
    const openAtLogin = (await platform.ipc.invoke('get-login-item-setting', 'openAtLogin')) === true;
    platform.ipc.send('set-login-item-setting', { openAtLogin });
  } catch (failure) {
    log.error('[App] get-login-item-setting', (failure as Error)?.message);
  }
}

/**
 * Finds the ID of this computer. Runs after the first paint, because this can be slow: the host sometimes has to start
 * another program.
 */
async function noteMachine(): Promise<void> {
  try {
    KV.device_id = await getMachineId();
  } catch (failure) {
    log.error('[App componentDidMount] getMachineId', failure);
  }
}

export const recordAppStart = (): AppThunk => (dispatch) => {
  const stored = AppNav.Get().KM_Version;
  const running = getAppVersion();
  if (isDesktopBuild) {
    dispatch(noteAppVersion(stored, running));
    dispatch(noteWindowsKeysChange(stored));
    void updateStartAtLogin(stored, running);
    afterFirstPaint(noteMachine);
  }
  AppNav.Set('KM_Version', running);
};
