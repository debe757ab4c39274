import { useDispatch, useSelector } from 'react-redux';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { ConnectedMessageList } from './ConnectedMessageList';
import { DeleteSelectionBar } from './notices/DeleteSelectionBar';
import { DoNotDisturbNotice } from './notices/DoNotDisturbNotice';
import { ImPermissionNotice } from './notices/ImPermissionNotice';

/** Why a message may not reach anybody, or can't be written. */
function SendingNotices({ chat }: { chat: Chat }) {
  const { id, isGroupChat, userId, teamId, canSendIM, imPermission, sendRestriction } = chat;
  const partner = useSelector(({ peopleData }: RootState) => peopleData.peopleById.get(isGroupChat ? null : userId));
  const team = useSelector(({ teamData }: RootState) => teamData.teamById.get(isGroupChat ? teamId : null));
  return (
    <>
      <DoNotDisturbNotice key={id} person={partner} />
      {!sendRestriction && <ImPermissionNotice canSendIM={canSendIM} imPermission={imPermission} team={team} />}
    </>
  );
}

/** The messages of the selected chat, with what stands above and below them. */
export const MessageArea = withErrorHandler(function SelectedChatMessages() {
  const dispatch = useDispatch<AppDispatch>();
  const chat = useSelector(({ chats, navigation }: RootState) => chats.byId.get(navigation.selectedChatId));
  const isRestricted = useSelector(
    (state: RootState) => state.peopleData.peopleById.get(selectCurrentUserId(state))?.isRestricted === true,
  );
  if (!chat) return null;
  return (
    <>
      <DeleteSelectionBar
        chat={chat}
        updateChat={(change) => dispatch(updateChat(change))}
        openDeleteMessagesDialog={(ids) => dispatch(confirmDialogActions.openDeleteMessagesDialog(ids))}
      />
      <ConnectedMessageList chatId={chat.id} />
      {!isRestricted && <SendingNotices chat={chat} />}
    </>
  );
});
