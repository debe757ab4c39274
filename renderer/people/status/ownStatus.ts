import type { AppThunk } from '../../foundation/store/store';

interface StatusChoice {
  emoji: string;
  text: string;
  clearAfter: string;
}

export const openStatusDialog = (): AppThunk => () => {};

export const setOwnStatusAsync =
  (_choice: StatusChoice): AppThunk<Promise<boolean>> =>
  async () =>
    false;

export const clearOwnStatusAsync = (): AppThunk<Promise<boolean>> => async () => false;
