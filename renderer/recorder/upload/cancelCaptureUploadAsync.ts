import type { AppThunk } from '../../foundation/store/store';

export const cancelCaptureUploadAsync =
  (_captureId: string): AppThunk<Promise<void>> =>
  async () => {};
