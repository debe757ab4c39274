import type { AppThunk } from '../../../foundation/store/store';

/** The meeting assistant isn't built yet: there is nobody to tell. The preferences already call it here. */
export const pushAutoCaptureAsync = (): AppThunk<Promise<void>> => async () => {};
