/*
 * The thunk resolves to 0 for any root and changes nothing.
 */
import type { AppThunk } from '../../foundation/store/store';

export const mergeReleasedRepliesAsync =
  (_root: { chatId: string; roomId: number; rootServerId: number }): AppThunk<Promise<number>> =>
  async () =>
    0;
