import { isBeingScanned, isScanBlocked } from '../state/driveRules';
import type { DriveItem } from '../state/driveState';
import { driveText } from '../text/driveText';

/** Returns an explanation when the malware scan blocks the file, otherwise null. */
export function scanText(item: DriveItem): string | null {
  if (!isScanBlocked(item)) return null;
  return driveText(isBeingScanned(item) ? 'scan_wait' : 'scan_blocked');
}
