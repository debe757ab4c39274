import { selectAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { deliverMenuCommand } from '../../navigation/menuCommands';
import { navigationSliceActions as navigation } from '../../navigation/navigationSlice';

const openChat =
  (chatId: string | undefined): AppThunk =>
  (dispatch, getState) => {
    const chat = getState().chats.byId.get(chatId);
    const target = chat?.isGroupChat ? chat.teamId : chat?.userId;
    if (!chat || !target) return;
    const hadAskAi = getState().navigation.showAskAiPanel;
    dispatch(lateBound.getChatsActions().openChat(target, chat.isGroupChat));
    dispatch(navigation.toggleChatNavigationPanel(true));
    if (hadAskAi) dispatch(navigation.openAskAiDock());
  };

/** Shows a panel, and hands the command on to it as soon as it is there. */
const openWith =
  (show: (isShown: boolean) => Parameters<typeof navigation.toggleChatNavigationPanel> | object, command: string) =>
  (): AppThunk =>
  (dispatch) => {
    dispatch(show(true) as ReturnType<typeof navigation.toggleChatNavigationPanel>);
    deliverMenuCommand(command);
  };

const openRecordings = (): AppThunk => (dispatch, getState) => {
  if (selectAppAccessible('recorder')(getState()) === false) return;
  dispatch(openWith(navigation.toggleClipsPanel, 'recorder.recordings')());
};

const actions: Record<string, (chatId?: string) => AppThunk> = {
  'new-message': openWith(navigation.toggleChatNavigationPanel, 'chat.newMessage'),
  'open-chat': openChat,
  'ask-ai': openWith(navigation.openAskAiPanel, 'askAi.compose'),
  'new-note': openWith(navigation.toggleNotepadPanel, 'notepad.newNote'),
  'record-meeting': openWith(navigation.toggleNotepadPanel, 'notepad.recordMeeting'),
  'stop-meeting': () => () => deliverMenuCommand('notepad.stopMeeting'),
  'open-recordings': openRecordings,
};

/** Runs what the person chose in the dock or tray menu. */
export const runDockAction =
  (action: string, chatId?: string): AppThunk =>
  (dispatch) => {
    log.info('[dock-menu] action', { action });
    const run = Object.hasOwn(actions, action) ? actions[action] : undefined;
    if (run) dispatch(run(chatId));
  };
