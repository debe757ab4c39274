/*
 * Describes a message by room and server ID; the thunk resolves to false without reading them.
 */
import type { AppThunk } from '../../foundation/store/store';

export interface MessageAddress {
  roomId: number;
  serverId: number;
}

export const markUnreadAsync =
  (_message: MessageAddress): AppThunk<Promise<boolean>> =>
  async () =>
    false;
