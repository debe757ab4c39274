import type { PayloadAction } from '@reduxjs/toolkit';
import type { DriveState } from './driveState';

export interface OfAccount {
  /** The `account` of the drive's state when the work began. */
  account: string;
}

/** A reducer of what one account's work brings: once another has the drive, it changes nothing. */
export const bound =
  <Payload extends OfAccount>(change: (state: DriveState, payload: Payload) => void) =>
  (state: DriveState, { payload }: PayloadAction<Payload>): void => {
    if (payload.account === state.account) change(state, payload);
  };
