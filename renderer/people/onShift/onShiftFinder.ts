import type { AppThunk } from '../../foundation/store/store';

/** Looks up who holds a role at this moment, to write to them. */
export const openOnShiftFinder = (): AppThunk => () => {};
