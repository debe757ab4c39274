/*
 * Connects the notification submenu to the store. It takes the level and the mute from the chat,
 * and dispatches a thunk for each choice.
 */
import { useDispatch, useSelector } from 'react-redux';
import { isChatMuted } from '../../../chats/store/unreadRules';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { setRoomNotifyLevelAsync } from '../../../people/status/setRoomNotifyLevelAsync';
import { isRoomLevelBusy } from '../../../people/status/statusSelectors';
import type { Chat } from '../../../server/chatAdapters/records';
import { muteConversationAsync, unmuteConversationAsync } from './muteConversation';
import { NotificationsSubmenu } from './NotificationsSubmenu';

/**
 * The notification settings of a conversation. An archived conversation has none, because nothing new can happen there.
 */
export function RoomNotificationsMenu({ chat }: { chat: Chat }) {
  const dispatch = useDispatch<AppDispatch>();
  const { id: chatId, teamId: roomId, archived, notifyLevel, defaultNotifyLevel, muteEndTime } = chat;
  // Must stay above the early return, since hooks may not be called conditionally. It therefore
  // also runs for a chat without a room.
  const isBusy = useSelector((state: RootState) => isRoomLevelBusy(state, roomId));
  if (!roomId || archived) return null;
  // The end of a mute is calculated in the click handler, not during rendering, so a menu that has
  // been open for a while doesn't shorten the mute. `endFrom` can return null, for a mute without
  // an end.
  return (
    <NotificationsSubmenu
      level={notifyLevel ?? null}
      defaultLevel={defaultNotifyLevel ?? null}
      isMuted={isChatMuted(chat)}
      muteEndTime={muteEndTime}
      isBusy={isBusy}
      onLevel={(level) =>
        void dispatch(setRoomNotifyLevelAsync({ chatId, roomId, level, defaultLevel: defaultNotifyLevel }))
      }
      onMute={({ endFrom }) => void dispatch(muteConversationAsync(roomId, endFrom(Date.now())))}
      onUnmute={() => void dispatch(unmuteConversationAsync(roomId))}
    />
  );
}
