import { findStoredMessageKey } from '../../foundation/messageText/findMessageKeyByServerId';
import type { RootState } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';

/** Finds a loaded message by room and server ID. Uses an index, so it is fast even with many messages. */
export const findMessageByServerId = (
  state: Pick<RootState, 'messages'>,
  roomId: number | string | null | undefined,
  serverId: number | string | null | undefined,
): Message | undefined => state.messages.byId.get(findStoredMessageKey(state, roomId, serverId));
