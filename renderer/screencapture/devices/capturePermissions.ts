/*
 * Defines the permissions that a recording can need, and maps each kind and each status to what
 * the permission dialog shows for it.
 */
import { Camera, type LucideIcon, Mic, Monitor } from 'lucide-react';
import type { PermissionStatus } from '../../../common/captureRecords';

export type CapturePermissionKind = 'screen' | 'microphone' | 'camera';
export type CapturePermissionStatus = PermissionStatus;
export type CapturePermissionStatuses = Record<CapturePermissionKind, CapturePermissionStatus>;

/**
 * With these statuses, the gate isn't ready for any required kind, because `unknown` doesn't count
 * as granted.
 */
export const unknownPermissions: CapturePermissionStatuses = {
  screen: 'unknown',
  microphone: 'unknown',
  camera: 'unknown',
};

/** `label` and `blurb` are keys of translated texts. */
export const capturePermissionRows: Record<CapturePermissionKind, { label: string; icon: LucideIcon; blurb: string }> =
  {
    screen: { label: 'clips_permission_screen', icon: Monitor, blurb: 'clips_permission_screen_why' },
    microphone: { label: 'clips_permission_microphone', icon: Mic, blurb: 'clips_permission_microphone_why' },
    camera: { label: 'clips_permission_camera', icon: Camera, blurb: 'clips_permission_camera_why' },
  };

const statusKeys: Partial<Record<string, string>> = {
  granted: 'clips_permission_granted',
  denied: 'clips_permission_denied',
  restricted: 'clips_permission_restricted',
  'not-determined': 'clips_permission_not_asked',
};

/**
 * Accepts any string. `unknown` has no entry of its own, so it gets the same key as a status that
 * isn't listed.
 */
export const permissionStatusKey = (status: string): string => statusKeys[status] ?? 'clips_permission_unknown';
