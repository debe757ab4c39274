import { sessionNumber } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

/**
 * Call this at the start of a thunk, and check `isCurrent` after each `await`. False means that the user has signed out
 * or the account has changed, so the result must be ignored.
 */
export function beginDriveWork(getState: () => RootState) {
  const { account } = getState().drive;
  const session = sessionNumber();
  return {
    token: getState().auth.sessionId ?? '',
    account,
    isCurrent: () => getState().drive.account === account && sessionNumber() === session,
  };
}

export type DriveWork = ReturnType<typeof beginDriveWork>;
