/*
 * Carries out what the user has just agreed to in the confirmation dialog. The open question is
 * read from the store, the dialog is closed, and the question's kind selects a function from a
 * table. That function turns the data in the question, such as ids or a callback, into a thunk,
 * which is then dispatched. Because the question is removed first, confirming twice runs the
 * action once.
 */
import { logout } from '../../auth/actions/signOut';
import { removeMemberAsync } from '../../channels/teamInfo/changeRoomMembers';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { chatNavigationActions } from '../../chats/navigation/chatNavigationActions';
import { deleteMessagesAsync } from '../../conversation/changes/deleteMessagesAsync';
import { markAllConvsAsRead, markSingleConvAsRead } from '../../conversation/reading/markConversationsRead';
import { type ConfirmRequest, closeConfirmDialog, selectQuestion } from '../../foundation/dialogs/confirmDialogSlice';
import type { AppThunk } from '../../foundation/store/store';
import { deleteProfilePicAsync } from '../../people/profilePhoto';
import { deleteTeamAsync, leaveTeamAsync } from '../../people/teams/leaveTeams';

/**
 * Narrows the question to one kind, so an entry in the table can read just the fields that its own
 * question carries.
 */
type Action<Kind extends ConfirmRequest['kind']> = (
  question: ConfirmRequest & { kind: Kind },
  dontShowAgain: boolean,
) => AppThunk<unknown>;

/**
 * An unticked box writes nothing, so it doesn't erase a choice that was stored earlier.
 */
const rememberChoice = (key: string, isChosen: boolean) => {
  if (isChosen) localStorage.setItem(key, 'true');
};

const deleteSelected =
  (messageIds: readonly string[]): AppThunk =>
  (dispatch, getState) => {
    const { chats, navigation } = getState();
    const chat = chats.byId.get(navigation.selectedChatId);
    // Without a room or without messages, nothing is sent and the selection mode stays on.
    if (!chat?.teamId || messageIds.length === 0) return;
    // Not awaited, so the selection mode ends at once instead of after the server's response.
    void dispatch(deleteMessagesAsync(chat.teamId, messageIds));
    dispatch(updateChat({ id: chat.id, isDeleteMsgsUIOn: false }));
  };

/** Shows a spinner in the chat list during an action, because on a slow network, the list changes only seconds later. */
const withSpinner =
  (action: AppThunk<Promise<void>>): AppThunk<Promise<void>> =>
  async (dispatch) => {
    dispatch(chatNavigationActions.showLoader());
    await dispatch(action);
    dispatch(chatNavigationActions.showLoader(false));
  };

/**
 * A kind may be absent from this table. Confirming such a question just closes the dialog.
 */
const actions: { [Kind in ConfirmRequest['kind']]?: Action<Kind> } = {
  leaveGroup: ({ chatId, teamId }) => withSpinner(leaveTeamAsync(chatId, teamId)),
  deleteGroup: ({ chatId, teamId }) => withSpinner(deleteTeamAsync(chatId, teamId)),
  removeMember: ({ memberId }) => removeMemberAsync(memberId),
  deleteProfilePhoto: () => deleteProfilePicAsync(),
  markAllAsRead: () => withSpinner(markAllConvsAsRead()),
  markChatAsRead: () => markSingleConvAsRead(),
  clearCache: () => logout(true, false),
  deleteMessages: ({ messageIds }) => deleteSelected(messageIds),
  importantMessage:
    ({ onSend }, dontShowAgain) =>
    () => {
      // The choice is stored before the callback runs, so it is kept whatever sending does.
      rememberChoice('important_message_modal', dontShowAgain);
      onSend?.();
    },
  readReceipt:
    ({ onSend }, dontShowAgain) =>
    () => {
      rememberChoice('read_receipt_modal', dontShowAgain);
      onSend?.();
    },
  groupExists:
    ({ onOpenExisting }) =>
    () =>
      onOpenExisting?.(),
  switchAccount:
    ({ onSwitch }) =>
    () =>
      onSwitch(),
};

export const confirmedActionByKind =
  (dontShowAgain: boolean): AppThunk =>
  (dispatch, getState) => {
    const question = selectQuestion(getState());
    if (!question) return;
    // Must come before the action. A second confirmation then finds no question, and a question
    // that the action itself opens isn't closed by mistake.
    dispatch(closeConfirmDialog());
    // TypeScript can't tell that the entry found under `question.kind` accepts this very question,
    // so the type is widened by hand. It keeps `undefined` for kinds without an entry.
    const action = actions[question.kind] as Action<ConfirmRequest['kind']> | undefined;
    if (action) dispatch(action(question, dontShowAgain));
  };
