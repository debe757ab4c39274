import { AppNav } from '../../foundation/session/AppNav';
import type { DriveConfig } from '../state/driveState';

/** Whether the company lets its people tidy folders. */
export function isDriveTidyAvailable(config: DriveConfig | null): boolean {
  const { useDriveTidy, driveTidyFixture } = AppNav.Get();
  const { write, tidy_up } = config?.capabilities ?? {};
  return useDriveTidy && write === true && (tidy_up === true || driveTidyFixture);
}
