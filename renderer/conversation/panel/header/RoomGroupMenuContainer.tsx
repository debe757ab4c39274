/*
 * Connects the group submenu to the store: it reads the groups and dispatches the user's choice
 * for this chat.
 */
import { useDispatch, useSelector } from 'react-redux';
import { lateBound } from '../../../foundation/lateBound';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import type { Chat } from '../../../server/chatAdapters/records';
import { MoveToGroupSubmenu } from './MoveToGroupSubmenu';

export function RoomGroupMenuContainer({ chat }: { chat: Chat }) {
  const dispatch = useDispatch<AppDispatch>();
  const groups = useSelector(({ roomGroups }: RootState) => roomGroups.groups);
  // Chats without a room and archived chats get no submenu. The hooks stand above this return
  // because React needs the same hooks in each render.
  if (!chat.teamId || chat.archived) return null;
  const { assignRoomGroupAsync, openCreateRoomGroupDialog } = lateBound.getChatsActions();
  return (
    <MoveToGroupSubmenu
      groups={groups}
      currentId={chat.roomGroupId ?? null}
      onMove={(groupId) => void dispatch(assignRoomGroupAsync(chat.id, groupId))}
      onNewGroup={() => dispatch(openCreateRoomGroupDialog(chat.id))}
    />
  );
}
