import type { AppThunk } from '../foundation/store/store';

export const openCreateChannel = (): AppThunk => () => {};
