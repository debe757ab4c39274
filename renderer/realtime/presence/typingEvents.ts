import type { AppThunk } from '../../foundation/store/store';

type Id = string | number | null | undefined;

export const typingChanged =
  (_roomId: Id, _userId: Id, _name?: string): AppThunk =>
  () => {};
export const typingStopped =
  (_roomId: Id, _userId: Id): AppThunk =>
  () => {};
