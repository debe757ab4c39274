import type { AppThunk } from '../../foundation/store/store';

export const openZedavCsActivity =
  (_url: string): AppThunk<Promise<void>> =>
  async () => {};
