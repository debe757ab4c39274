/*
 * Answers requests about access to the screen, the microphone and the camera.
 * `installPermissionHandlers` connects the channels with functions that read a status, ask the
 * system for access or open the matching pane of the system settings. Outside macOS each status is
 * 'granted', a device request succeeds at once and opening the settings does nothing.
 */
import { desktopCapturer, shell, systemPreferences } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../common/captureChannels';
import type { PermissionStatus } from '../../common/captureRecords';
import { hostLog } from '../hostLog';
import { handleCapture, noPayload } from './captureHost';

type Device = 'microphone' | 'camera';

const knownStatuses: readonly string[] = ['granted', 'not-determined', 'denied', 'restricted', 'unknown'];
const SETTINGS = 'x-apple.systempreferences:com.apple.preference.security?Privacy_';

const isMac = (): boolean => process.platform === 'darwin';

function systemStatus(medium: Device | 'screen'): PermissionStatus {
  if (!isMac()) return 'granted';
  const status: string = systemPreferences.getMediaAccessStatus(medium);
  // The status is compared with the list before the cast, so a value that `PermissionStatus`
  // doesn't know becomes 'unknown' and isn't passed on.
  return knownStatuses.includes(status) ? (status as PermissionStatus) : 'unknown';
}

export const screenPermissionStatus = (): PermissionStatus => systemStatus('screen');
const deviceStatus = (kind: Device): PermissionStatus => systemStatus(kind);

export function logPermission(message: string, details: Record<string, unknown> = {}): void {
  // Empty details add nothing, so that the message doesn't end in `{}`.
  const record = Object.keys(details).length > 0 ? ` ${JSON.stringify(details)}` : '';
  hostLog.info(`[screencapture/permissions] ${message}${record}`);
}

/**
 * Resolves to the user's answer on macOS. A failure is logged and then thrown again, so that the
 * caller can tell it from a refusal, which is `false`.
 */
async function requestDevice(kind: Device): Promise<boolean> {
  if (!isMac()) return true;
  logPermission(`asking for the ${kind}`);
  try {
    const granted = await systemPreferences.askForMediaAccess(kind);
    logPermission(`asked for the ${kind}`, { granted });
    return granted;
  } catch (error) {
    const message = (error instanceof Error && error.message) || 'unknown';
    logPermission(`asking for the ${kind} failed`, { message });
    throw error;
  }
}

async function requestScreen(): Promise<{ granted: boolean }> {
  logPermission('asking for the screen', { status: screenPermissionStatus() });
  // macOS asks the user for permission when the app lists the screens for the first time. The list itself isn't needed.
  const options = { types: ['screen' as const], thumbnailSize: { width: 1, height: 1 }, fetchWindowIcons: false };
  // A failed listing is ignored, because the answer comes from the status. That status must be
  // read after this `await`; a value from before would miss a change made by the request.
  await desktopCapturer.getSources(options).catch(() => []);
  const status = screenPermissionStatus();
  logPermission('asked for the screen', { status });
  return { granted: status === 'granted' };
}

async function openSettings(pane: string): Promise<void> {
  // `pane` completes the address, so 'Camera' makes it end in `Privacy_Camera`.
  if (isMac()) await shell.openExternal(SETTINGS + pane);
}

export function installPermissionHandlers(): void {
  // Pages list the microphones themselves, so this returns an empty list.
  handleCapture(channels.listAudioDevices, noPayload, '', () => []);
  const handle = (channel: string, run: () => unknown) => handleCapture(channel, noPayload, '', run);
  handle(channels.getScreenCapturePermissionStatus, screenPermissionStatus);
  handle(channels.requestScreenCaptureAccess, requestScreen);
  handle(channels.openScreenCaptureSettings, () => openSettings('ScreenCapture'));
  handle(channels.getMicrophonePermissionStatus, () => deviceStatus('microphone'));
  handle(channels.requestMicrophoneAccess, () => requestDevice('microphone'));
  handle(channels.openMicrophonePrivacySettings, () => openSettings('Microphone'));
  handle(channels.getCameraPermissionStatus, () => deviceStatus('camera'));
  handle(channels.requestCameraAccess, () => requestDevice('camera'));
  handle(channels.openCameraPrivacySettings, () => openSettings('Camera'));
}
