import { unloadMessages } from '../../conversation/store/messageUpdates';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';

type Stray = Pick<Message, 'id' | 'chatId'>;

/**
 * Number of recent messages that are never unloaded. They must be recognised if they arrive again on another push
 * channel.
 */
const RECENT = 500;

let strays: Stray[] = [];
let looksAgainAt = 2 * RECENT;
atSessionEnd(() => {
  strays = [];
  looksAgainAt = 2 * RECENT;
});

/**
 * Limits the memory for messages of chats whose history isn't loaded. Unloads older messages, except for the last one
 * of each chat, which the chat list shows.
 */
export const unloadMessageLater =
  ({ id, chatId }: Stray): AppThunk =>
  (dispatch, getState) => {
    strays.push({ id, chatId });
    if (strays.length < looksAgainAt) return;
    const { byId } = getState().chats;
    const older = strays.splice(0, strays.length - RECENT);
    const isLast = ({ id: key, chatId: of }: Stray) => byId.get(of)?.lastMsgId === key;
    const isLoaded = ({ id: key, chatId: of }: Stray) => byId.get(of)?.messageIds.includes(key);
    dispatch(unloadMessages(older.filter((stray) => !isLast(stray) && !isLoaded(stray)).map(({ id: key }) => key)));
    strays = [...older.filter(isLast), ...strays];
    looksAgainAt = strays.length + RECENT;
  };
