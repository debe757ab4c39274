import type { AppThunk } from '../../../foundation/store/store';

/** Shows the rooms that were deleted and can still be brought back. */
export const openRecentlyDeletedView = (): AppThunk => () => {};
