/*
 * None of these thunks dispatches an action or calls a server. `toForwardTarget` gives null for
 * every room, and `forwardMessageAsync` resolves to false.
 */
import type { AppThunk } from '../../foundation/store/store';
import type { ForwardSource, ForwardTarget } from './messageActionsSlice';

export const toForwardTarget = (_room: unknown): ForwardTarget | null => null;
export const openForwardDialog =
  (_source: ForwardSource): AppThunk =>
  () => {};
export const closeForwardDialog = (): AppThunk => () => {};
export const searchForwardTargets =
  (_query: string): AppThunk<Promise<void>> =>
  async () => {};
export const forwardMessageAsync = (): AppThunk<Promise<boolean>> => async () => false;
