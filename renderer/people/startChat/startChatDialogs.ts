import type { AppThunk } from '../../foundation/store/store';

/** Without a value the dialog changes to the opposite of what it is. */
export const toggleStartChatModal =
  (_open?: boolean): AppThunk =>
  () => {};

/** Opens the settings of a group or channel. */
export const initgroupChatEditModal =
  (_name: string, _roomId: number): AppThunk =>
  () => {};
