import type { AppThunk } from '../../foundation/store/store';
import type { DuplicateReceipt } from './duplicatesSchemas';

/* Not built yet: does nothing, and answers as a refusal would. */

export const undoDuplicatesAsync =
  (_receipt?: DuplicateReceipt): AppThunk<Promise<boolean>> =>
  async () =>
    false;

export const loadLatestDuplicatesReceiptAsync = (): AppThunk<Promise<void>> => async () => {};

export const forgetDuplicatesReceiptAsync = (): AppThunk<Promise<void>> => async () => {};
