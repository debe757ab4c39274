import type { AppThunk } from '../../../foundation/store/store';

interface RemindedMessage {
  roomId: number | string;
  serverId: number | string;
}

/** Resolves to whether the server agreed. */
export const remindMessageAsync =
  (_request: RemindedMessage & { preset: string }): AppThunk<Promise<boolean>> =>
  async () =>
    false;

/** Lets the person pick another time. */
export const openReminderDialogAsync =
  (_message: RemindedMessage & { fromHome?: boolean }): AppThunk<Promise<void>> =>
  async () => {};
