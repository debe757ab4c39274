/*
 * Works out which system permissions a recording needs, and reads, requests or opens the settings
 * for each. The operations table maps each kind to the platform's calls, so the exported functions
 * work on a kind without branching. A caller gets the kinds from requiredPermissions, reads their
 * statuses and passes both to areGranted.
 */
import { platform } from '../../../foundation/platform/platform';
import type { VideoMode } from '../../context/videoPrefs';
import {
  type CapturePermissionKind,
  type CapturePermissionStatuses,
  unknownPermissions,
} from '../../devices/capturePermissions';

/**
 * A mode other than 'camera' and 'screen' needs both permissions. For example, 'camera' with a
 * microphone selected gives camera and microphone, but not screen.
 */
export function requiredPermissions(videoMode: VideoMode, microphoneId: string): CapturePermissionKind[] {
  return [
    ...(videoMode === 'camera' ? [] : (['screen'] as const)),
    ...(videoMode === 'screen' ? [] : (['camera'] as const)),
    ...(microphoneId ? (['microphone'] as const) : []),
  ];
}

const host = platform.screencapture;

const operations = {
  screen: {
    read: () => host.getScreenCapturePermissionStatus(),
    async request() {
      const { granted } = await host.requestScreenCaptureAccess();
      // The system asks only once whether the app may record the screen. After that, users can only allow it in the
      // system settings.
      if (!granted) await host.openScreenCaptureSettings();
    },
    openSettings: () => host.openScreenCaptureSettings(),
  },
  microphone: {
    read: () => host.getMicrophonePermissionStatus(),
    request: () => host.requestMicrophoneAccess(),
    openSettings: () => host.openMicrophonePrivacySettings(),
  },
  camera: {
    read: () => host.getCameraPermissionStatus(),
    request: () => host.requestCameraAccess(),
    openSettings: () => host.openCameraPrivacySettings(),
  },
};

/**
 * Reads the kinds in parallel. Kinds that weren't asked for keep their value from
 * unknownPermissions, and a single failed read rejects the whole call.
 */
export async function readPermissions(kinds: readonly CapturePermissionKind[]): Promise<CapturePermissionStatuses> {
  const read = await Promise.all(kinds.map(async (kind) => [kind, await operations[kind].read()] as const));
  return { ...unknownPermissions, ...Object.fromEntries(read) };
}

/**
 * Resolves without saying whether access was granted, so the statuses must be read again
 * afterwards.
 */
export const requestPermission = async (kind: CapturePermissionKind): Promise<void> => {
  await operations[kind].request();
};
export const openPermissionSettings = (kind: CapturePermissionKind): Promise<void> => operations[kind].openSettings();

/**
 * An empty list of kinds counts as granted.
 */
export const areGranted = (kinds: readonly CapturePermissionKind[], statuses: CapturePermissionStatuses): boolean =>
  kinds.every((kind) => statuses[kind] === 'granted');
