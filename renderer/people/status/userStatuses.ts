import type { AppThunk } from '../../foundation/store/store';

/** Asks for the statuses of people who are shown. */
export const wantStatuses =
  (_userIds: readonly (number | string)[], _options: { fresh?: boolean } = {}): AppThunk =>
  () => {};
