import { sessionNumber } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

/**
 * Called at the start of a thunk. `isCurrent` returns false after a sign-out or when the account has changed. Check it
 * after each `await`, because late results must be ignored.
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
