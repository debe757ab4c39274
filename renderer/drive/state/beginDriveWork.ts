import { sessionNumber } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

/**
 * What a thunk of the drive begins with: the session's token, whose drive it works on, and a test whether that person still
 * has it. Ask it after each wait: what comes later belongs to nobody here.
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
