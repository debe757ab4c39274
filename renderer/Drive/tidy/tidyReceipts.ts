import type { AppThunk } from '../../foundation/store/store';

/* Not built yet: does nothing, and answers as a refusal would. */

export const undoDriveTidyAsync = (): AppThunk<Promise<void>> => async () => {};

export const loadLatestTidyReceiptAsync = (): AppThunk<Promise<void>> => async () => {};

export const forgetTidyReceiptAsync = (): AppThunk<Promise<void>> => async () => {};
