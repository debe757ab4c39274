import { unloadMessages } from '../../conversation/store/messageUpdates';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';

type Stray = Pick<Message, 'id' | 'chatId'>;

/** A message may come once more on another channel, and is then known by its copy. */
const RECENT = 500;

let strays: Stray[] = [];
let looksAgainAt = 2 * RECENT;
atSessionEnd(() => {
  strays = [];
  looksAgainAt = 2 * RECENT;
});

/**
 * For a message that came into a chat whose history isn't loaded. The chat list needs the last one of each chat; the others
 * would fill the memory for as long as the page is open, and are read anew when somebody opens the chat.
 */
export const keepStray =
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
