import type { PayloadAction } from '@reduxjs/toolkit';
import type { DriveState } from './driveState';

export interface OfAccount {
  /** The `account` of `DriveState` when the request began. */
  account: string;
}

/** Returns a reducer that ignores results for any other account than the current one. */
export const bound =
  <Payload extends OfAccount>(change: (state: DriveState, payload: Payload) => void) =>
  (state: DriveState, { payload }: PayloadAction<Payload>): void => {
    if (payload.account === state.account) change(state, payload);
  };
