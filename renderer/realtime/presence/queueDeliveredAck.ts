import type { AppThunk } from '../../foundation/store/store';

export const queueDeliveredAck =
  (_roomId: string | number, _messageId: number): AppThunk =>
  () => {};
