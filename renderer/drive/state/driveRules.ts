import type { Drive, DriveItem } from '../../server/apiSchemas/drive';
import type { DriveLocation, DriveState } from './driveState';

type Role = string | null | undefined;

export const canEditRole = (role: Role): boolean => role === 'editor' || role === 'manager';
export const isManagerRole = (role: Role): boolean => role === 'manager';

/** Whether there is anything to list. What was shared with a person lies in no one drive; folders and the trash do. */
export const isSomewhere = ({ kind, driveId }: Pick<DriveLocation, 'kind' | 'driveId'>): boolean =>
  (kind !== 'folder' && kind !== 'trash') || driveId !== '';

/** Whether it was read which drives there are, and which of them is the person's own. */
export const knowsDrives = ({ myDriveId, drivesPage }: Pick<DriveState, 'myDriveId' | 'drivesPage'>): boolean =>
  myDriveId !== null && drivesPage > 0;

const LETS_THROUGH = ['clean', 'passed', 'not_required', 'skipped', 'disabled'];

/** The scan for malware hasn't let the file through, or not yet. */
export const isScanBlocked = ({ scan_status }: Pick<DriveItem, 'scan_status'>): boolean =>
  Boolean(scan_status) && !LETS_THROUGH.includes(scan_status ?? '');

/** The drives to choose from: one first, and no other person's own. */
export function orderPickerDrives(drives: Drive[], firstId: string | null, ownId?: string | null): Drive[] {
  const first = drives.filter(({ id }) => id === firstId);
  const others = drives.filter(({ id, kind }) => id !== firstId && (kind !== 'personal' || id === ownId));
  return [...first, ...others];
}
