import { findStoredMessageKey } from '../../foundation/messageText/findMessageKeyByServerId';
import type { RootState } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';

/** The stored message that the server calls by this room and id, at the same cost however many are loaded. */
export const findMessageByServerId = (
  state: Pick<RootState, 'messages'>,
  roomId: number | string | null | undefined,
  serverId: number | string | null | undefined,
): Message | undefined => state.messages.byId.get(findStoredMessageKey(state, roomId, serverId));
