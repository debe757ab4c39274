import type { Drive, DriveItem } from '../../server/apiSchemas/drive';
import type { DriveLocation, DriveState } from './driveState';

type Role = string | null | undefined;

export const canEditRole = (role: Role): boolean => role === 'editor' || role === 'manager';
export const isManagerRole = (role: Role): boolean => role === 'manager';

/** True when the location can be listed. A folder or the trash can't be listed while no drive is selected. */
export const canListLocation = ({ kind, driveId }: Pick<DriveLocation, 'kind' | 'driveId'>): boolean =>
  (kind !== 'folder' && kind !== 'trash') || driveId !== '';

export const areDrivesLoaded = ({ myDriveId, drivesPage }: Pick<DriveState, 'myDriveId' | 'drivesPage'>): boolean =>
  myDriveId !== null && drivesPage > 0;

const LETS_THROUGH = ['clean', 'passed', 'not_required', 'skipped', 'disabled'];

/** True when the malware scan has blocked the file or is not finished. */
export const isScanBlocked = ({ scan_status }: Pick<DriveItem, 'scan_status'>): boolean =>
  Boolean(scan_status) && !LETS_THROUGH.includes(scan_status ?? '');

/** True when the malware scan is not finished. */
export const isBeingScanned = (item: Pick<DriveItem, 'scan_status'>): boolean =>
  isScanBlocked(item) && !['infected', 'failed'].includes(item.scan_status ?? '');

/**
 * Returns the drives that a picker offers, with `firstId` first. Personal drives are left out, except `firstId` and
 * `ownId`.
 */
export function orderPickerDrives(drives: Drive[], firstId: string | null, ownId?: string | null): Drive[] {
  const first = drives.filter(({ id }) => id === firstId);
  const others = drives.filter(({ id, kind }) => id !== firstId && (kind !== 'personal' || id === ownId));
  return [...first, ...others];
}
