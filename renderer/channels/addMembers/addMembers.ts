import type { AppThunk } from '../../foundation/store/store';

/** Opens the dialog that adds people to a room. */
export const initAddMembersModal =
  (_roomId: string | number): AppThunk =>
  () => {};
