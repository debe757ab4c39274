import type { AppThunk } from '../../foundation/store/store';

/** The row to scroll to: `rowElementOf` (conversation/list/) gives it, also when it is too far away to be drawn. */
export const jumpToMessageInChat =
  (_chatId: string, _key: string): AppThunk<Promise<void>> =>
  async () => {};
export const jumpToServerMessageInChat =
  (_chatId: string, _serverId: number | string): AppThunk<Promise<void>> =>
  async () => {};
