/*
 * Decides from the app's settings and the drive's config whether duplicates can be searched.
 */
import { AppNav } from '../../foundation/session/AppNav';
import type { DriveConfig } from '../state/driveState';

export function isDriveDuplicatesAvailable(config: DriveConfig | null): boolean {
  const { useDriveDuplicates, driveDuplicatesFixture } = AppNav.Get();
  if (!useDriveDuplicates || !config?.enabled) return false;
  // The fixture setting replaces only the capability, not the checks above.
  return config.capabilities.find_duplicates === true || driveDuplicatesFixture;
}
