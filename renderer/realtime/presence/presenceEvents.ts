import type { AppThunk } from '../../foundation/store/store';
import type { PresenceMember } from '../state/tarnisRealtimeSlice';

type Id = string | number;

export const presenceSnapshot =
  (_roomId: Id, _members: PresenceMember[]): AppThunk =>
  () => {};
export const presenceMemberAdded =
  (_roomId: Id, _member: PresenceMember): AppThunk =>
  () => {};
export const presenceMemberRemoved =
  (_roomId: Id, _member: PresenceMember): AppThunk =>
  () => {};
export const presenceStateChanged =
  (_userId: Id, _state: string): AppThunk =>
  () => {};
export const setPersonPresence =
  (_userId: Id, _presenceId: number): AppThunk =>
  () => {};
