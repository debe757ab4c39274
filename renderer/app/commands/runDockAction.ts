/*
 * Runs an action that is named by a string, such as one from the host's dock menu. `runDockAction`
 * finds the matching function in a table and dispatches the thunk that it makes. The thunks open a
 * panel through the navigation slice and then, where needed, deliver a command or request the
 * focus inside it. The two meeting actions import their code only when they are used.
 */
import { askAiActions } from '../../askAi/state/askAiSlice';
import { selectAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { deliverMenuCommand } from '../../navigation/menuCommands';
import { navigationSliceActions as navigation } from '../../navigation/navigationSlice';
import { toggleStartChatModal } from '../../people/startChat/startChatDialogs';

const openChat =
  (chatId: string | undefined): AppThunk =>
  (dispatch, getState) => {
    // A group chat is opened by its team ID, any other chat by the user ID of the other person. An
    // unknown chat, or one without that ID, is ignored.
    const chat = getState().chats.byId.get(chatId);
    const target = chat?.isGroupChat ? chat.teamId : chat?.userId;
    if (!chat || !target) return;
    dispatch(lateBound.getChatsActions().openChat(target, chat.isGroupChat));
  };

/**
 * The chat panel is opened first, then the dialog for starting a chat. The application menu's
 * 'chat.newMessage' also ends up here.
 */
const newMessage = (): AppThunk => (dispatch) => {
  dispatch(navigation.toggleChatNavigationPanel(true));
  dispatch(toggleStartChatModal(true));
};

/** Opens the notepad with a new note. The command waits until the notepad has loaded. */
const newNote = (): AppThunk => (dispatch) => {
  dispatch(navigation.toggleNotepadPanel(true));
  deliverMenuCommand('notepad.newNote');
};

const openRecordings = (): AppThunk => (dispatch, getState) => {
  // Only an explicit false stops the action. If the access is undefined, the panel still opens.
  if (selectAppAccessible('recorder')(getState()) === false) return;
  dispatch(navigation.toggleClipsPanel(true));
  deliverMenuCommand('recorder.recordings');
};

const askAi = (): AppThunk => (dispatch) => {
  // Opening the panel doesn't by itself ask for the focus, so a second action requests it for the
  // composer.
  dispatch(navigation.openAskAiPanel(true));
  dispatch(askAiActions.askAiComposerFocusRequested());
};

/**
 * Asynchronous because of the import. `runDockAction` doesn't wait for the promise, so its caller
 * can't tell when the recording has started.
 */
const recordMeeting = (): AppThunk<Promise<void>> => async (dispatch) => {
  const { recordMeetingAsync } = await import('../../aiNotepad/meetingAssistant/session/recordMeetingAsync');
  await dispatch(recordMeetingAsync('dock-or-tray'));
};

const stopMeeting = (): AppThunk<Promise<void>> => async (dispatch) => {
  const { stopRecording } = await import('../../aiNotepad/recording/recordingControls');
  await dispatch(stopRecording());
};

/** Keyed by the name of the action that the host sends. */
const actions: Record<string, (chatId?: string) => AppThunk<unknown>> = {
  'new-message': newMessage,
  'open-chat': openChat,
  'ask-ai': askAi,
  'new-note': newNote,
  'open-recordings': openRecordings,
  'record-meeting': recordMeeting,
  'stop-meeting': stopMeeting,
};

export const runDockAction =
  (action: string, chatId?: string): AppThunk =>
  (dispatch) => {
    log.info('[dock-menu] action', { action });
    // An unknown name is logged above but otherwise ignored, and inherited names such as
    // 'constructor' count as unknown. `chatId` is passed to whichever function is found, but only
    // `openChat` uses it.
    const run = Object.hasOwn(actions, action) ? actions[action] : undefined;
    if (run) dispatch(run(chatId));
  };
