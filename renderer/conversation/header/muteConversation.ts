/*
 * Both thunks ignore their arguments and resolve to false without changing any state.
 */
import type { AppThunk } from '../../foundation/store/store';

export const muteConversationAsync =
  (_roomId: number, _mutedUntil?: string): AppThunk<Promise<boolean>> =>
  async () =>
    false;

export const unmuteConversationAsync =
  (_roomId: number): AppThunk<Promise<boolean>> =>
  async () =>
    false;
