import { addMessageIdToChat } from '../../chats/lifecycle/chatOrder';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import type { AppThunk, RootState } from '../../foundation/store/store';
import type { Chat, Message } from '../../server/chatAdapters/records';

/** The server's id of the newest message that the chat knows of; 0 when that message is on its way there. */
const newestServerId = ({ lastMsgId }: Chat): number => Number(lastMsgId?.split('_')[2]) || 0;

/** Whether the chat knows of a newer message. Answers and events overtake each other. */
export const isOvertaken = (chat: Chat, { serverId }: Message): boolean => (serverId ?? 0) < newestServerId(chat);

/** Whether the server has already counted the message in what it told of the chat. */
export const isCountedIn = (chat: Chat, { serverId }: Message): boolean =>
  serverId !== null && serverId <= newestServerId(chat);

/** Where the message belongs among the others: what is still being sent comes last. */
function placeOf({ messages }: RootState, keys: readonly string[], { serverId }: Message): number {
  const isLater = (key: string | undefined) => {
    const other = messages.byId.get(key);
    return other?.serverId ? other.serverId > (serverId ?? 0) : other?.messageStatus === 'sending';
  };
  let place = keys.length;
  while (place > 0 && isLater(keys[place - 1])) place -= 1;
  return place;
}

/** The list shows its messages in the order of their keys. */
export const putInPlace =
  (chatId: string, message: Message): AppThunk =>
  (dispatch, getState) => {
    const keys = getState().chats.byId.get(chatId)?.messageIds ?? [];
    const others = keys.at(-1) === message.id ? keys.slice(0, -1) : keys.filter((key) => key !== message.id);
    const place = placeOf(getState(), others, message);
    if (keys[place] === message.id) return;
    dispatch(updateChat({ id: chatId, messageIds: others.toSpliced(place, 0, message.id) }));
  };

/** Shows a stored message in its chat, and the chat at the top of the list when nothing newer is there. */
export const showMessage =
  (chat: Chat, message: Message): AppThunk =>
  (dispatch) => {
    // Where messages are missing below the loaded ones, one more at the end would hide that.
    const isBelow = chat.isBottomScroll;
    if (!isOvertaken(chat, message)) dispatch(addMessageIdToChat(chat.id, message.id, !isBelow));
    if (isBelow) dispatch(updateChat({ id: chat.id, isShowNewMessageText: true }));
    else dispatch(putInPlace(chat.id, message));
  };
