import type { AppThunk } from '../../../foundation/store/store';

/** The meeting assistant isn't built yet: nothing listens for calls. The notepad's start already calls it here. */
export const startZozuriAsync = (): AppThunk<Promise<void>> => async () => {};

export const stopZozuriAsync = (): AppThunk<Promise<void>> => async () => {};

export const isZozuriArmed = (): boolean => false;
