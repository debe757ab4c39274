/*
 * Draws the selected chat: a bar for deleting messages, the message list and the notices about
 * sending. The chat is looked up in the store by the selected ID. The bar and the notices get the
 * whole record, while the list gets just the ID and reads the rest itself.
 */
import { useDispatch, useSelector } from 'react-redux';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { selectIsRestricted } from '../../people/selectIsRestricted';
import type { Chat } from '../../server/chatAdapters/records';
import { canDeleteMessage } from '../menu/messageRules';
import { ConnectedMessageList } from './ConnectedMessageList';
import { DeleteSelectionBar } from './notices/DeleteSelectionBar';
import { DoNotDisturbNotice } from './notices/DoNotDisturbNotice';
import { ImPermissionNotice } from './notices/ImPermissionNotice';

/** Notices above the composer: the other person has turned off notifications, or the user can't write in this chat. */
function SendingNotices({ chat }: { chat: Chat }) {
  const { id, isGroupChat, userId, teamId, canSendIM, imPermission, sendRestriction, archived } = chat;
  // In a restricted or archived chat, `ComposerNotice` explains why nothing can be sent, so `ImPermissionNotice` isn't
  // needed.
  const isExplained = Boolean(sendRestriction || archived);
  // In a group chat the key is null, so no single person is looked up. The team's selector below
  // does the reverse.
  const partner = useSelector(({ peopleData }: RootState) => peopleData.peopleById.get(isGroupChat ? null : userId));
  const team = useSelector(({ teamData }: RootState) => teamData.teamById.get(isGroupChat ? teamId : null));
  return (
    <>
      <DoNotDisturbNotice key={id} person={partner} />
      {!isExplained && <ImPermissionNotice canSendIM={canSendIM} imPermission={imPermission} team={team} />}
    </>
  );
}

/**
 * This is a thunk, so the messages and the current user are read from the store when it runs, not
 * when the bar is drawn.
 */
const listDeletable =
  ({ messageIds, ...rights }: Chat): AppThunk<string[]> =>
  (_dispatch, getState) => {
    const { messages, auth } = getState();
    return messageIds.filter((key) => {
      const message = messages.byId.get(key);
      // An ID without a loaded message is left out. User IDs are compared as text, so 7 and '7'
      // count as the same user.
      return message && canDeleteMessage(message, rights, String(message.userId) === String(auth.currentUserId));
    });
  };

export const MessageArea = withErrorHandler(function SelectedChatMessages() {
  const dispatch = useDispatch<AppDispatch>();
  const chat = useSelector(({ chats, navigation }: RootState) => chats.byId.get(navigation.selectedChatId));
  const isRestricted = useSelector(selectIsRestricted);
  if (!chat) return null;
  // The bar's key is the chat ID, so a switch to another chat starts it with fresh state.
  return (
    <>
      <DeleteSelectionBar
        key={chat.id}
        chat={chat}
        listDeletable={() => dispatch(listDeletable(chat))}
        updateChat={(change) => dispatch(updateChat(change))}
        openDeleteMessagesDialog={(ids) => dispatch(confirmDialogActions.openDeleteMessagesDialog(ids))}
      />
      <ConnectedMessageList chatId={chat.id} />
      {!isRestricted && <SendingNotices chat={chat} />}
    </>
  );
});
