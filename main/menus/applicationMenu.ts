/*
 * Builds the macOS menu bar from the shared tray menu state and installs it; other systems get no
 * application menu. Labels, enabled states and keys are fixed when the template is built, so a
 * change becomes visible only through a complete rebuild, which a state listener starts. Clicks
 * lead to the main page as messages, to the shortcut runner, to the focused editor or to the
 * host's own actions. `startApplicationMenu` has to supply the function that shows the main window
 * before page commands can raise it.
 */
import { BrowserWindow, Menu, type MenuItemConstructorOptions } from 'electron';
import { hostLog } from '../hostLog';
import { hostTranslator, translateFormat } from '../hostTranslator';
import { runShortcutById } from '../shortcuts/fireShortcut';
import { getHeldShortcuts } from '../shortcuts/heldShortcuts';
import { getMainWindow, sendToRenderer } from '../startup/hostState';
import { buildEditorMenu, type EditorCommand, refreshEditorMenuItems, sendEditorCommand } from './editorMenu';
import { onMenuStateChanged, type TrayMenuState, trayMenuState } from './trayMenuState';

type Item = MenuItemConstructorOptions;
type ShowMainWindow = (source?: string) => void;

const separator: Item = { type: 'separator' };
const text = (key: string) => hostTranslator.__(key);

/**
 * Undo and redo aren't menu roles here, because the target depends on the focused window. The main
 * page receives a message and handles its history itself; in another window, an editor gets the
 * command first, and the built-in undo or redo of the web contents is the fallback. Without a
 * focused window, nothing happens.
 */
function undoOrRedo(step: 'undo' | 'redo'): void {
  const focused = BrowserWindow.getFocusedWindow();
  if (!focused) return;
  if (focused === getMainWindow()) sendToRenderer('edit:history', step);
  else if (!sendEditorCommand(step)) focused.webContents[step]();
}

function onEditorCommand(command: EditorCommand): void {
  if (!sendEditorCommand(command)) {
    hostLog.info('[registerMenuItems] editor menu command with no focused editor', { command });
  }
}

function applicationMenuTemplate(state: TrayMenuState, showMainWindow: ShowMainWindow): Item[] {
  const { isLoggedIn, features, brandName, update, actions } = state;
  // A page command, by default enabled only after login. An explicit `enabled` replaces that
  // default instead of adding to it, so callers that pass a feature flag must repeat `isLoggedIn
  // &&`.
  const command = (id: string, labelKey: string, accelerator?: string, enabled = isLoggedIn): Item => ({
    label: text(labelKey),
    accelerator,
    enabled,
    click() {
      // The window comes to the front before the command is sent, so the user sees its effect. For
      // `find`, the log names the source `app-menu:find`.
      showMainWindow(`app-menu:${id}`);
      sendToRenderer('app-menu:command', id);
    },
  });
  // Unlike `command`, this adds the login check itself and runs the shortcut's own action without
  // raising the main window here. If no key is held for the id, the accelerator is undefined and
  // the item works by click only.
  const shortcut = (id: string, labelKey: string, enabled: boolean): Item => ({
    label: text(labelKey),
    accelerator: getHeldShortcuts()[id],
    enabled: isLoggedIn && enabled,
    click: () => runShortcutById(id),
  });
  // One place in the menu serves both stages of an update: checking for one, then restarting into
  // it. The restart is greyed out while the update is held. Without `actions`, a click does
  // nothing.
  const updateItem: Item = update.ready
    ? { label: text('update_restart_to_update'), enabled: !update.held, click: () => actions?.restartToUpdate() }
    : { label: text('check_for_updates'), click: () => actions?.checkForUpdate() };

  // The hidden second `zoomIn` item exists for its key: macOS still honours accelerators of hidden
  // items by default, so Cmd+= zooms in beside the role's usual key. The `window` and `help` roles
  // let macOS treat those menus as its standard ones.
  return [
    {
      label: brandName,
      submenu: [
        { role: 'about' },
        updateItem,
        separator,
        {
          label: text('preferences_menu'),
          accelerator: 'CmdOrCtrl+,',
          enabled: isLoggedIn,
          click() {
            showMainWindow('app-menu:preferences');
            sendToRenderer('openSettings');
          },
        },
        separator,
        { label: translateFormat('reload_app_named', { app: brandName }), click: () => actions?.relaunchApp() },
        separator,
        { role: 'hide' },
        { role: 'hideOthers' },
        { role: 'unhide' },
        separator,
        { role: 'quit' },
      ],
    },
    {
      label: text('file_menu'),
      submenu: [
        command('chat.newMessage', 'tray_new_message', undefined, isLoggedIn && features.newMessage),
        command('notepad.newNote', 'tray_new_note', 'CmdOrCtrl+N', isLoggedIn && features.newNote),
        shortcut('notepad.quickNote', 'tray_quick_note', features.newNote),
        shortcut('dictation.start', 'tray_voice_note', features.newNote),
        shortcut('notepad.recordMeeting', 'tray_record_meeting', features.recordMeeting),
        separator,
        command('notepad.askAi', 'menu_ask_ai_note', 'CmdOrCtrl+J', isLoggedIn && features.newNote),
      ],
    },
    {
      label: text('edit_menu'),
      submenu: [
        { label: text('undo_action'), accelerator: 'CmdOrCtrl+Z', click: () => undoOrRedo('undo') },
        { label: text('redo_action'), accelerator: 'Shift+CmdOrCtrl+Z', click: () => undoOrRedo('redo') },
        separator,
        { role: 'cut' },
        { role: 'copy' },
        { role: 'paste' },
        { role: 'pasteAndMatchStyle' },
        { role: 'selectAll' },
        separator,
        command('find', 'menu_find', 'CmdOrCtrl+F'),
        separator,
        { label: text('spelling_and_grammar_word'), submenu: [{ role: 'toggleSpellChecker' }] },
        {
          label: text('substitutions_word'),
          submenu: [
            { role: 'showSubstitutions' },
            separator,
            { role: 'toggleSmartQuotes' },
            { role: 'toggleSmartDashes' },
            { role: 'toggleTextReplacement' },
          ],
        },
      ],
    },
    {
      label: text('view_menu'),
      submenu: [
        { role: 'resetZoom' },
        { role: 'zoomIn' },
        { role: 'zoomIn', accelerator: 'CommandOrControl+=', visible: false },
        { role: 'zoomOut' },
        separator,
        { role: 'togglefullscreen' },
      ],
    },
    {
      label: text('go_menu'),
      submenu: [
        command('chat.jumpTo', 'menu_jump_to', 'CmdOrCtrl+K'),
        command('chat.back', 'menu_back', 'CmdOrCtrl+['),
        command('chat.forward', 'menu_forward', 'CmdOrCtrl+]'),
        separator,
        command('chat.previous', 'menu_previous_conversation', 'Alt+Up'),
        command('chat.next', 'menu_next_conversation', 'Alt+Down'),
        command('chat.previousUnread', 'menu_previous_unread', 'Alt+Shift+Up'),
        command('chat.nextUnread', 'menu_next_unread', 'Alt+Shift+Down'),
        separator,
        command('chat.markRead', 'menu_mark_read'),
        command('chat.markAllRead', 'menu_mark_all_read'),
      ],
    },
    { label: text('editor_menu'), submenu: buildEditorMenu(onEditorCommand) },
    {
      label: text('window_menu'),
      role: 'window',
      submenu: [{ role: 'minimize' }, { role: 'zoom' }, separator, { role: 'close' }, separator, { role: 'front' }],
    },
    {
      label: text('help_menu'),
      role: 'help',
      submenu: [command('shortcuts', 'menu_keyboard_shortcuts', 'CmdOrCtrl+/')],
    },
  ];
}

/**
 * Does nothing until `startApplicationMenu` replaces it, because a state change can rebuild the
 * menu before that.
 */
let showWindow: ShowMainWindow = () => {};

/** Only macOS has a menu bar. On other systems, the page handles the shortcuts itself. */
export function rebuildApplicationMenu(platform = process.platform): void {
  const isMac = platform === 'darwin';
  // Passing null also removes the default menu that Electron would otherwise show on Windows and
  // Linux.
  Menu.setApplicationMenu(isMac ? Menu.buildFromTemplate(applicationMenuTemplate(trayMenuState, showWindow)) : null);
  // A rebuild creates new item objects, so the editor items are brought up to date after each one.
  if (isMac) refreshEditorMenuItems();
}

export function startApplicationMenu(showMainWindow: ShowMainWindow): void {
  // Must be set before the rebuild, because the click handlers keep the function that was passed
  // when their template was built.
  showWindow = showMainWindow;
  rebuildApplicationMenu();
}

// Registered when the module is imported. Changes to other state names don't rebuild the menu by
// themselves.
onMenuStateChanged((changed) => {
  if (changed.some((name) => ['isLoggedIn', 'features', 'update'].includes(name))) rebuildApplicationMenu();
});
