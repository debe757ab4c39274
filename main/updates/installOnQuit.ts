import { spawn } from 'node:child_process';
import { app } from 'electron';
import { hostLog } from '../hostLog';
import { installerPath } from './downloadInstaller';
import { restart, stopWatchdog } from './restartToUpdate';
import { updaterHost } from './updaterHost';
import { getUpdateState } from './updateState';
import { verifyInstallerSync } from './verifyInstaller';

let isSessionEnding = false;

/** Called when the system shuts down. From then on, no installer may start, because the system would end it halfway. */
export function markSessionEnding(): void {
  isSessionEnding = true;
}

/** True when the app should end without delay, because a shutdown, an installer or a relaunch waits for it. */
export const shouldQuitImmediately = (): boolean =>
  isSessionEnding || restart.isUnderWay || restart.isPlain || getUpdateState().phase === 'ready';

function startInstaller(path: string): void {
  if (!verifyInstallerSync(path)) return;
  const installer = spawn(path, ['/S', '--updated'], { detached: true, stdio: 'ignore', windowsHide: true });
  installer.on('error', (error) => hostLog.error('[autoUpdater] could not start the installer on quit', error));
  installer.unref();
}

/** Called at the very end of a quit. Starts the installation of an update that is ready. */
export function installOnQuit(): void {
  stopWatchdog();
  const { phase, availableVersion } = getUpdateState();
  if (restart.isUnderWay) {
    // The installer is requested only at the very end of the quit. Until then, the user can still cancel the quit.
    if (restart.installer && !isSessionEnding) {
      hostLog.info('[autoUpdater] the installer runs as the relaunch target');
      app.relaunch({ execPath: restart.installer, args: [] });
    }
    return;
  }
  if (phase !== 'ready') return;
  const path = installerPath();
  if (restart.isPlain) hostLog.info('[autoUpdater] relaunching — the update installs on a later quit');
  else if (updaterHost.platform === 'darwin') {
    hostLog.info(`[autoUpdater] quitting with ${availableVersion ?? 'an update'} downloaded — Squirrel installs it`);
  } else if (updaterHost.platform === 'win32' && path && !isSessionEnding) {
    hostLog.info(`[autoUpdater] installing ${availableVersion ?? ''} on quit`);
    startInstaller(path);
  } else {
    const reason = isSessionEnding ? 'system shutdown' : 'no installer';
    hostLog.info(`[autoUpdater] update not installed on quit (${reason})`);
  }
}
