import { AppNav } from '../../foundation/session/AppNav';
import type { DriveConfig } from '../state/driveState';

/** True when the tidy-up tool is enabled and the user may change files. */
export function isDriveTidyAvailable(config: DriveConfig | null): boolean {
  const { useDriveTidy, driveTidyFixture } = AppNav.Get();
  const { write, tidy_up } = config?.capabilities ?? {};
  return useDriveTidy && write === true && (tidy_up === true || driveTidyFixture);
}
