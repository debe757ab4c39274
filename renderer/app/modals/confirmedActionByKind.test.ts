// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { addMessages } from '../../conversation/store/messageUpdates';
import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import { selectQuestion } from '../../foundation/dialogs/confirmDialogSlice';
import { type AppThunk, store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { runAppMenuCommand } from '../commands/runAppMenuCommand';
import { confirmedActionByKind } from './confirmedActionByKind';

const { dispatch, getState } = store;

// The expected request values come from this state: "t" is the session, 5 is the room of chat G5,
// and 1 is the server's id of message m1.
beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(addChats({ G5: aChat({ isDeleteMsgsUIOn: true }) }));
  dispatch(addMessages({ m1: aMessage({ id: 'm1', serverId: 1 }) }));
  dispatch(navigationSliceActions.selectChat('G5'));
});

// Each row names the request, the command that opens the question, and the arguments expected
// after confirmation. The message is selected by its local id "m1" but must be sent as 1.
it.each([
  ['markAllRoomsRead', runAppMenuCommand('chat.markAllRead'), ['t']],
  ['markRead', runAppMenuCommand('chat.markRead'), ['t', 5]],
  ['deleteMessage', confirmDialogActions.openDeleteMessagesDialog(['m1']), ['t', 5, 1]],
] as const)('sends the request %s only after the user has confirmed the action', async (request, question, values) => {
  const ask = vi.spyOn(chatService, request).mockResolvedValue({} as never);
  dispatch(question as AppThunk);
  dispatch(confirmedActionByKind(false));
  expect(selectQuestion(getState())).toBeNull();
  // Acts like a second click on the confirm button. The question is already gone, so this must do
  // nothing.
  dispatch(confirmedActionByKind(false));
  // Compares the whole list of calls, so a request sent twice, or sent before the confirmation
  // with other values, fails the test.
  await vi.waitFor(() => expect(ask.mock.calls).toEqual([values]));
  // Deleting also has to end the selection mode that was switched on in the setup.
  if (request === 'deleteMessage') expect(getState().chats.byId.get('G5')?.isDeleteMsgsUIOn).toBe(false);
});

it('shows a spinner in the chat list until the server has marked all chats as read', async () => {
  vi.spyOn(chatService, 'markAllRoomsRead').mockResolvedValue({} as never);
  const isBusy = () => getState().chatNavigation.isShowLoader;
  dispatch(runAppMenuCommand('chat.markAllRead'));
  dispatch(confirmedActionByKind(false));
  // Holds without waiting, because the loader is shown before the action's first asynchronous
  // step.
  expect(isBusy()).toBe(true);
  await vi.waitFor(() => expect(isBusy()).toBe(false));
});
