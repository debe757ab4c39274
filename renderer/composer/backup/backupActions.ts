import type { AppThunk } from '../../foundation/store/store';
import type { Escalation } from '../../server/chatAdapters/records';

interface SentMessage {
  chatId: string;
  roomId: number;
  serverId: number;
  /** The message's own, to begin with. */
  note: Escalation | null;
}

export const openBackupDialogForMessage =
  (_message: SentMessage): AppThunk =>
  () => {};

export const removeBackupAsync =
  (_backup: { roomId: number; serverId: number; name: string }): AppThunk<Promise<boolean>> =>
  async () =>
    false;
