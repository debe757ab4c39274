import { shell, systemPreferences } from 'electron';
import { z } from 'zod';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import type { CaptureReadiness, MediaStatus, SettingsTarget } from '../../common/zozuri/zozuriRecords';
import { getSidecarPaths } from '../../packages/zozuri-lib/main/getSidecarPaths';
import { hostLog } from '../hostLog';
import { handlePageRequest, onPageMessage } from '../ipc/pageMessages';
import { hasWhisperModel } from './sharedModelManager';
import { zozuriState } from './zozuriState';

/** Functions of the operating system. Tests replace them. */
export interface CaptureSystem {
  platform: NodeJS.Platform;
  mediaStatus: (medium: 'microphone' | 'screen') => string;
  askForMicrophone: () => Promise<unknown>;
  openExternal?: (address: string) => Promise<void>;
}

const thisSystem: CaptureSystem = {
  platform: process.platform,
  mediaStatus: (medium) => systemPreferences.getMediaAccessStatus(medium),
  askForMicrophone: () => systemPreferences.askForMediaAccess('microphone'),
  openExternal: (address) => shell.openExternal(address),
};

const statuses: readonly string[] = ['granted', 'denied', 'restricted', 'not-determined', 'unknown'];
const refusals: readonly (MediaStatus | null)[] = ['denied', 'restricted'];

const MAC_SETTINGS = 'x-apple.systempreferences:com.apple.preference';
const settingsPages: Record<SettingsTarget, { darwin: string; win32?: string }> = {
  microphone: { darwin: `${MAC_SETTINGS}.security?Privacy_Microphone`, win32: 'ms-settings:privacy-microphone' },
  screen: { darwin: `${MAC_SETTINGS}.security?Privacy_ScreenCapture` },
  'sound-input': { darwin: `${MAC_SETTINGS}.sound?input`, win32: 'ms-settings:sound' },
  'sound-output': { darwin: `${MAC_SETTINGS}.sound?output`, win32: 'ms-settings:sound' },
};

const platformOf = ({ platform }: CaptureSystem): CaptureReadiness['platform'] =>
  platform === 'darwin' || platform === 'win32' ? platform : 'linux';

function statusOf(system: CaptureSystem, medium: 'microphone' | 'screen'): MediaStatus {
  try {
    const status = system.mediaStatus(medium);
    return statuses.includes(status) ? (status as MediaStatus) : 'unknown';
  } catch {
    return 'unknown';
  }
}

type CapturePermissions = Omit<CaptureReadiness, 'canTranscribe' | 'hasModel'>;

export function readCapturePermissions(system = thisSystem): CapturePermissions {
  const platform = platformOf(system);
  if (platform === 'linux') return { platform, microphone: 'granted', screen: null };
  const screen = platform === 'darwin' ? statusOf(system, 'screen') : null;
  return { platform, microphone: statusOf(system, 'microphone'), screen };
}

/** Requests access to the microphone. Only macOS shows a prompt, and only once. */
export async function requestMicrophone(system = thisSystem): Promise<MediaStatus> {
  const { platform, microphone } = readCapturePermissions(system);
  if (platform !== 'darwin' || microphone !== 'not-determined') return microphone;
  await system.askForMicrophone().catch(() => {});
  return readCapturePermissions(system).microphone;
}

/** Returns the page of the system's settings that helps when the microphone or the computer's sound can't be heard. */
export function fixTargetFor(source: string, { microphone, screen }: CapturePermissions): SettingsTarget {
  if (source === 'mic') return refusals.includes(microphone) ? 'microphone' : 'sound-input';
  return refusals.includes(screen) ? 'screen' : 'sound-output';
}

export const readSettingsTarget = (value: unknown): SettingsTarget | null =>
  typeof value === 'string' && Object.hasOwn(settingsPages, value) ? (value as SettingsTarget) : null;

/** Opens a page of the system's settings. Returns false when the system has no such page or can't open it. */
export async function openSettings(target: SettingsTarget, system = thisSystem): Promise<boolean> {
  const platform = platformOf(system);
  const page = platform === 'linux' ? undefined : settingsPages[target][platform];
  if (!page || !system.openExternal) return false;
  try {
    await system.openExternal(page);
    return true;
  } catch {
    return false;
  }
}

const canTranscribe = () => getSidecarPaths().whisperSidecar !== null || zozuriState.engine?.engine === 'cloud';

export function installCaptureSettingsHandlers(): void {
  const anything = z.tuple([z.unknown()]);
  handlePageRequest(channels.captureReadiness, anything, async () => ({
    ...readCapturePermissions(),
    canTranscribe: canTranscribe(),
    hasModel: await hasWhisperModel(),
  }));
  handlePageRequest(channels.requestMicrophone, anything, () => requestMicrophone());
  onPageMessage(channels.openCaptureSettings, anything, async (_event, value) => {
    const target = readSettingsTarget(value);
    if (!target || (await openSettings(target))) return;
    hostLog.info(`[zozuri] no settings page for ${target} on ${process.platform}`);
  });
}
