import type { PayloadAction } from '@reduxjs/toolkit';
import type { DriveState } from './driveState';

export interface AccountScoped {
  /**
   * The `account` of `DriveState` when the request began. The result is ignored if the account has changed since then.
   */
  account: string;
}

/** Returns a reducer that ignores results for any account other than the current one. */
export const forCurrentAccount =
  <Payload extends AccountScoped>(change: (state: DriveState, payload: Payload) => void) =>
  (state: DriveState, { payload }: PayloadAction<Payload>): void => {
    if (payload.account === state.account) change(state, payload);
  };
