import { type BrowserWindow, net, powerMonitor } from 'electron';
import type { UpdateState } from '../../common/updateState';
import { hostLog } from '../hostLog';
import type { BundleOwnership } from './bundleOwnership';

/** What the updater needs of the host, and what tests put in the system's place. */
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
  /** Where feeds and changelogs lie. */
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

/** The release channel that this build belongs to. */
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

/** How long nobody has touched the computer; 0 when that can't be told, so that an error never restarts anything. */
export function systemIdleMs(): number {
  try {
    const seconds = powerMonitor.getSystemIdleTime();
    return Number.isFinite(seconds) && seconds > 0 ? seconds * 1000 : 0;
  } catch (error) {
    hostLog.error('[autoUpdater] the idle time could not be read — assuming someone is there', error);
    return 0;
  }
}

/** Below zero takes the bar away, above one lets it run without an end. */
export function showProgress(fraction: number): void {
  const win = updaterHost.getMainWindow();
  if (win && !win.isDestroyed()) win.setProgressBar(fraction);
}
export const NO_PROGRESS = -1;
export const ENDLESS_PROGRESS = 2;
