/*
 * Turns a command name from the host's application menu into store actions. `runAppMenuCommand`
 * looks the name up in a table of functions that make thunks, and dispatches the result. Many
 * entries go through `inPanel`, which opens the right panel before it delivers the command there.
 * Others open a dialog, deliver the command directly or reuse a dock action. What `find` and
 * `shortcuts` do depends on whether the notepad is open when the command runs.
 */
import { selectChatAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import { isPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { deliverMenuCommand } from '../../navigation/menuCommands';
import { navigationSliceActions as navigation } from '../../navigation/navigationSlice';
import { initPreferenceModal } from '../../preferences/preferenceActions';
import { preferenceTabs } from '../../preferences/preferenceTabs';
import { runDockAction } from './runDockAction';

/**
 * Leaves an open panel as it is, and doesn't open the chat list for a user without access to the
 * chat app.
 */
const showChatList = (): AppThunk => (dispatch, getState) => {
  const state = getState();
  if (state.navigation.showChatNavigationPanel || !selectChatAppAccessible(state)) return;
  dispatch(navigation.toggleChatNavigationPanel(true));
};

const showNotepad = (): AppThunk => (dispatch, getState) => {
  if (!getState().navigation.showNotepadPanel) dispatch(navigation.toggleNotepadPanel(true));
};

/**
 * Opens a panel and sends it the command. Does nothing while a form is open, because shortcuts such as Cmd+N would
 * otherwise move the keyboard focus behind the form.
 */
const inPanel = (show: () => AppThunk, command: string) => (): AppThunk => (dispatch) => {
  // Checked before `show`, so a covered page keeps its panels as they are and the command is
  // dropped, not postponed.
  if (isPageCovered()) return;
  dispatch(show());
  deliverMenuCommand(command);
};

/** Sends the command to the notepad if the notepad is open. Otherwise, runs `otherwise`. */
const forNotepadOr = (command: string, otherwise: () => AppThunk) => (): AppThunk => (dispatch, getState) => {
  // With the notepad open, `find` becomes 'notepad.find'. With it closed, the same menu item opens
  // the chat list and sends 'chat.find'.
  if (getState().navigation.showNotepadPanel) dispatch(inPanel(showNotepad, command)());
  else dispatch(otherwise());
};

/**
 * The names get the prefix that the host sends, for example 'back' becomes 'chat.back'. Each
 * command is delivered under that same name.
 */
const moves = ['back', 'forward', 'previous', 'next', 'previousUnread', 'nextUnread'].map((name) => `chat.${name}`);

const appMenuCommands: Record<string, () => AppThunk> = {
  'chat.newMessage': () => runDockAction('new-message'),
  'notepad.newNote': inPanel(showNotepad, 'notepad.newNote'),
  'notepad.askAi': inPanel(showNotepad, 'notepad.askAi'),
  find: forNotepadOr('notepad.find', inPanel(showChatList, 'chat.find')),
  'chat.jumpTo': () => () => deliverMenuCommand('chat.jumpTo'),
  ...Object.fromEntries(moves.map((command) => [command, inPanel(showChatList, command)])),
  'chat.markRead': () => (dispatch, getState) => {
    // The selected ID may have no chat in the store. Then no dialog opens.
    const { chats, navigation: at } = getState();
    if (chats.byId.has(at.selectedChatId)) dispatch(confirmDialogActions.openMarkChatAsReadDialog());
  },
  'chat.markAllRead': () => (dispatch) => {
    dispatch(confirmDialogActions.openMarkAllAsReadDialog());
  },
  shortcuts: forNotepadOr('notepad.shortcuts', () => initPreferenceModal(preferenceTabs.shortcuts)),
};

export const runAppMenuCommand =
  (command: unknown): AppThunk =>
  (dispatch) => {
    // The host's value is untyped, so it is checked here. `Object.hasOwn` also rejects inherited
    // names such as 'toString', which a plain lookup would find.
    if (typeof command !== 'string' || !Object.hasOwn(appMenuCommands, command)) return;
    log.info('[app-menu] command', { command });
    const run = appMenuCommands[command];
    if (run) dispatch(run());
  };
