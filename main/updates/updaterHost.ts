import { type BrowserWindow, net, powerMonitor } from 'electron';
import type { UpdateState } from '../../common/updateState';
import { hostLog } from '../hostLog';
import type { BundleOwnership } from './bundleOwnership';

/** Values that the updater needs from the rest of the host. Tests replace them. */
export interface UpdaterHost {
  getMainWindow: () => BrowserWindow | null;
  showMainWindow: (reason: string) => void;
  setIsQuitting: (on: boolean) => void;
  buildEnv: string;
  autoUpdateEnabled: boolean;
  isProduction: boolean;
  currentVersion: string;
  isRecordingActive: () => boolean;
  beforeUnattendedRestart: () => void;
  unattendedRestartCancelled: () => void;
  /** The address under which the feeds and changelogs are published. */
  baseAddress: string;
  platform: NodeJS.Platform;
  arch: string;
  bundleOwnership: BundleOwnership | null;
}

const nothing = () => {};

export const updaterHost: UpdaterHost = {
  getMainWindow: () => null,
  showMainWindow: nothing,
  setIsQuitting: nothing,
  buildEnv: '',
  autoUpdateEnabled: false,
  isProduction: true,
  currentVersion: '0.0.0',
  isRecordingActive: () => false,
  beforeUnattendedRestart: nothing,
  unattendedRestartCancelled: nothing,
  baseAddress: '',
  platform: process.platform,
  arch: process.arch,
  bundleOwnership: null,
};

/** Returns the release channel of this build. Null for development builds. */
export function channelOf(buildEnv: string): UpdateState['channel'] {
  const name = buildEnv.toLowerCase();
  return name === 'production' || name === 'qa' ? name : null;
}

export function choosePolicy(
  { isProduction, buildEnv, autoUpdateEnabled }: Pick<UpdaterHost, 'isProduction' | 'buildEnv' | 'autoUpdateEnabled'>,
  platform: NodeJS.Platform,
): UpdateState['policy'] {
  if (!isProduction || !channelOf(buildEnv)) return 'off';
  if (!autoUpdateEnabled) return 'managed';
  if (platform === 'darwin' || platform === 'win32') return 'auto';
  return platform === 'linux' ? 'download' : 'off';
}

export function isOnline(): boolean {
  try {
    return net.isOnline();
  } catch {
    return true;
  }
}

/**
 * Returns the milliseconds since the last user input. Returns 0 when this can't be read, because the app must not
 * restart while the user may be there.
 */
export function systemIdleMs(): number {
  try {
    const seconds = powerMonitor.getSystemIdleTime();
    return Number.isFinite(seconds) && seconds > 0 ? seconds * 1000 : 0;
  } catch (error) {
    hostLog.error('[autoUpdater] the idle time could not be read — assuming someone is there', error);
    return 0;
  }
}

/**
 * Shows a progress bar on the taskbar. `NO_PROGRESS` removes it, and `INDETERMINATE_PROGRESS` shows that the app is
 * busy, without a percentage.
 */
export function showProgress(fraction: number): void {
  const win = updaterHost.getMainWindow();
  if (win && !win.isDestroyed()) win.setProgressBar(fraction);
}
export const NO_PROGRESS = -1;
export const INDETERMINATE_PROGRESS = 2;
