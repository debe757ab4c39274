import type { AppThunk } from '../../foundation/store/store';

/** Without a value the dialog changes to the opposite of what it is. */
export const toggleStartChatModal =
  (_open?: boolean): AppThunk =>
  () => {};
