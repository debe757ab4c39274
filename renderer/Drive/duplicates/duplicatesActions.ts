/*
 * Provides thunks that can be dispatched and awaited but leave the store unchanged, along with a
 * check that answers false for any configuration, including null. Arguments such as `_force` have
 * no effect.
 */
import type { AppThunk } from '../../foundation/store/store';
import type { DriveConfig } from '../state/driveState';

/* Not built yet: does nothing, and answers as a refusal would. */

export const isDriveDuplicatesAvailable = (_config: DriveConfig | null): boolean => false;

export const openDriveDuplicatesAsync =
  (_force = false): AppThunk<Promise<void>> =>
  async () => {};

export const closeDriveDuplicatesAsync = (): AppThunk<Promise<void>> => async () => {};

export const dismissDuplicateGroupAsync =
  (_groupKey: string): AppThunk<Promise<void>> =>
  async () => {};

export const trashDuplicatesAsync = (): AppThunk<Promise<void>> => async () => {};
