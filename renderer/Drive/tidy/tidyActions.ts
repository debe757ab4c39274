/*
 * Offers the tidy commands as thunks that dispatch nothing and resolve to undefined, next to a
 * check that is false for every config. Awaiting one tells a caller only that it has ended, not
 * that anything has changed.
 */
import type { AppThunk } from '../../foundation/store/store';
import type { DriveConfig } from '../state/driveState';
import type { TidyTarget } from './tidyState';

/* Not built yet: does nothing, and answers as a refusal would. */

export const isDriveTidyAvailable = (_config: DriveConfig | null): boolean => false;

export const openDriveTidyAsync = (): AppThunk<Promise<void>> => async () => {};

export const closeDriveTidyAsync = (): AppThunk<Promise<void>> => async () => {};

export const retargetTidyItemAsync =
  (_fileId: string, _target: TidyTarget | null): AppThunk<Promise<void>> =>
  async () => {};

export const retryTidyAccessAsync =
  (_fileId: string): AppThunk<Promise<void>> =>
  async () => {};

export const applyDriveTidyAsync = (): AppThunk<Promise<void>> => async () => {};
