import { spawn } from 'node:child_process';
import { app } from 'electron';
import { hostLog } from '../hostLog';
import { installerPath } from './downloadInstaller';
import { restart, stopWatchdog } from './restartToUpdate';
import { updaterHost } from './updaterHost';
import { getUpdateState } from './updateState';
import { verifyInstallerAtEnd } from './verifyInstaller';

let isSessionEnding = false;

/** The system ends whatever still runs: an installer would be cut off in the middle. */
export function noteSessionEnding(): void {
  isSessionEnding = true;
}

/** Whether the system, an installer or the next start waits for the application's end. */
export const isEndAwaited = (): boolean =>
  isSessionEnding || restart.isUnderWay || restart.isPlain || getUpdateState().phase === 'ready';

function startInstaller(path: string): void {
  if (!verifyInstallerAtEnd(path)) return;
  const installer = spawn(path, ['/S', '--updated'], { detached: true, stdio: 'ignore', windowsHide: true });
  installer.on('error', (error) => hostLog.error('[autoUpdater] could not start the installer on quit', error));
  installer.unref();
}

/** The last step of quitting: an update that is ready installs itself while nobody waits. */
export function installOnQuit(): void {
  stopWatchdog();
  const { phase, availableVersion } = getUpdateState();
  if (restart.isUnderWay) {
    // Named only now, when nobody can cancel the quit any more: it would start beside the application at another one.
    if (restart.installer && !isSessionEnding) app.relaunch({ execPath: restart.installer, args: [] });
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
