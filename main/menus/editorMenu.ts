/*
 * Builds the menu items of the capture editor and passes their commands to the editor window that
 * has the focus. One function decides which commands suit the open payload. Both the enabled state
 * of the items and the sending rely on it, so a menu that is out of date can't send an unsuitable
 * command. The refresh looks up the items by id in the application menu, so that menu must be set
 * first.
 */
import { Menu, type MenuItemConstructorOptions } from 'electron';
import { CAPTURE_CHANNELS } from '../../common/captureChannels';
import { hostTranslator } from '../hostTranslator';
import { type FocusedEditor, getFocusedSession } from '../startup/hostFeatures';

/**
 * "undo" and "redo" have no entry in `items`, so `refreshEditorMenuItems` doesn't touch them.
 */
export type EditorCommand =
  'save' | 'save-to-recorder' | 'send-to-chat' | 'copy' | 'clear-annotations' | 'undo' | 'redo';

type Payload = FocusedEditor['payload'];
type GetFocused = () => FocusedEditor | null;

const items: [command: EditorCommand, labelKey: string, accelerator?: string][] = [
  ['save', 'editor_menu_save', 'CmdOrCtrl+S'],
  ['save-to-recorder', 'editor_menu_save_to_recorder', 'CmdOrCtrl+Shift+S'],
  ['send-to-chat', 'editor_menu_send_to_chat'],
  ['copy', 'editor_menu_copy_image', 'CmdOrCtrl+Shift+C'],
  ['clear-annotations', 'editor_menu_clear_annotations'],
];

const itemId = (command: EditorCommand) => `editor-menu-${command}`;

/** Menu of the capture editor. Each item stays disabled until an editor that supports it has the keyboard focus. */
export function buildEditorMenu(onCommand: (command: EditorCommand) => void): MenuItemConstructorOptions[] {
  const entries = items.map(
    ([command, labelKey, accelerator]): MenuItemConstructorOptions => ({
      id: itemId(command),
      label: hostTranslator.__(labelKey),
      accelerator,
      enabled: false,
      click: () => onCommand(command),
    }),
  );
  // Sets the last entry apart, so a new command added at the end of `items` would take the place
  // below the separator.
  return [...entries.slice(0, -1), { type: 'separator' }, ...entries.slice(-1)];
}

/**
 * Without a payload, every command is unavailable. An image can always go to the chat, but a video
 * only if the recorder is enabled.
 */
export function editorCommandAvailability(payload: Payload | null | undefined): Record<EditorCommand, boolean> {
  const isOpen = Boolean(payload);
  const isImage = payload?.kind === 'image';
  const canUpload = payload?.recorderEnabled === true;
  return {
    save: isOpen,
    'save-to-recorder': canUpload,
    'send-to-chat': isImage || canUpload,
    copy: isImage,
    'clear-annotations': isOpen,
    undo: isOpen,
    redo: isOpen,
  };
}

/**
 * Sends the command to the focused capture editor. Returns false when no editor has the focus, or when it doesn't
 * support the command.
 */
export function sendEditorCommand(command: EditorCommand, getFocused: GetFocused = getFocusedSession): boolean {
  const focused = getFocused();
  // The window is checked before `webContents` is used, because Electron throws when a destroyed
  // window is accessed.
  if (!focused || focused.window.isDestroyed() || !editorCommandAvailability(focused.payload)[command]) return false;
  focused.window.webContents.send(CAPTURE_CHANNELS.editorCommand, { command });
  return true;
}

export function refreshEditorMenuItems(getFocused: GetFocused = getFocusedSession): void {
  const menu = Menu.getApplicationMenu();
  if (!menu) return;
  const availability = editorCommandAvailability(getFocused()?.payload);
  for (const [command] of items) {
    const item = menu.getMenuItemById(itemId(command));
    // The current application menu may lack these items.
    if (item) item.enabled = availability[command];
  }
}
