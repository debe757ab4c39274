/**
 * Describes shortcuts for display, grouped by the part of the app in which they work. The list is
 * plain data and registers no keys, so an entry has to agree with the code that reacts to the key.
 * Within the notepad, entries without `where` come first, then those for the list of notes, then
 * those for an open note. The same accelerator occurs several times with different meanings, so
 * code that searches the list must also compare the category and `where`.
 */
export interface FixedShortcut {
  /**
   * An accelerator is unique only together with this category and `where`. For example, `Return`
   * applies a crop in the editor, sends a message in the notepad, and opens a note when `where` is
   * "list".
   */
  category: 'recording' | 'editor' | 'notepad' | 'chat';
  /** Set for notepad shortcuts that work only in the list of notes, or only in an open note. */
  where?: 'list' | 'note';
  /**
   * Written in Electron's form: modifiers first, then one key, joined by "+". `CommandOrControl`
   * means Command on macOS and Control elsewhere, so one entry serves all platforms. The names
   * differ from those in a browser's keyboard events, where `Return` is "Enter" and `Up` is
   * "ArrowUp", so the two can't be compared directly.
   */
  accelerator: string;
  /**
   * Key of the label's text, not the text itself. It can't identify an entry, because undo and
   * redo use the same keys in the editor and in an open note. It has no common prefix either:
   * `chat_switcher_title` and `mark_all_as_read` stand beside keys that begin with "shortcut_".
   */
  labelKey: string;
}

/** Shortcuts that the user can see in the settings, but not change. */
export const fixedShortcuts: readonly FixedShortcut[] = [
  { category: 'recording', accelerator: 'Escape', labelKey: 'shortcut_fixed_cancel_capture' },
  { category: 'editor', accelerator: 'CommandOrControl+Z', labelKey: 'shortcut_fixed_undo' },
  { category: 'editor', accelerator: 'CommandOrControl+Shift+Z', labelKey: 'shortcut_fixed_redo' },
  { category: 'editor', accelerator: 'CommandOrControl+C', labelKey: 'shortcut_fixed_copy_image' },
  { category: 'editor', accelerator: 'CommandOrControl+S', labelKey: 'shortcut_fixed_quick_save' },
  { category: 'editor', accelerator: 'Delete', labelKey: 'shortcut_fixed_delete_annotation' },
  { category: 'editor', accelerator: 'Return', labelKey: 'shortcut_fixed_crop_apply' },
  { category: 'editor', accelerator: 'Escape', labelKey: 'shortcut_fixed_crop_cancel' },
  { category: 'editor', accelerator: 'Left', labelKey: 'shortcut_fixed_trim_nudge' },
  { category: 'notepad', accelerator: 'Return', labelKey: 'shortcut_fixed_chat_send' },
  { category: 'notepad', accelerator: 'Shift+Return', labelKey: 'shortcut_fixed_chat_newline' },
  { category: 'notepad', where: 'list', accelerator: 'CommandOrControl+N', labelKey: 'shortcut_notepad_new_note' },
  { category: 'notepad', where: 'list', accelerator: 'CommandOrControl+F', labelKey: 'shortcut_notepad_find' },
  { category: 'notepad', where: 'list', accelerator: 'Escape', labelKey: 'shortcut_notepad_clear_search' },
  { category: 'notepad', where: 'list', accelerator: 'Up', labelKey: 'shortcut_notepad_previous_note' },
  { category: 'notepad', where: 'list', accelerator: 'Down', labelKey: 'shortcut_notepad_next_note' },
  { category: 'notepad', where: 'list', accelerator: 'Return', labelKey: 'shortcut_notepad_open_note' },
  { category: 'notepad', where: 'list', accelerator: 'F2', labelKey: 'shortcut_notepad_rename_note' },
  { category: 'notepad', where: 'list', accelerator: 'Delete', labelKey: 'shortcut_notepad_delete_note' },
  { category: 'notepad', where: 'list', accelerator: 'Shift+F10', labelKey: 'shortcut_notepad_note_menu' },
  {
    category: 'notepad',
    where: 'list',
    accelerator: 'CommandOrControl+/',
    labelKey: 'shortcut_notepad_show_shortcuts',
  },
  { category: 'notepad', where: 'note', accelerator: 'CommandOrControl+K', labelKey: 'shortcut_notepad_add_link' },
  {
    category: 'notepad',
    where: 'note',
    accelerator: 'CommandOrControl+Return',
    labelKey: 'shortcut_notepad_tick_item',
  },
  { category: 'notepad', where: 'note', accelerator: 'CommandOrControl+J', labelKey: 'shortcut_notepad_ask_ai' },
  { category: 'notepad', where: 'note', accelerator: 'CommandOrControl+Z', labelKey: 'shortcut_fixed_undo' },
  { category: 'notepad', where: 'note', accelerator: 'CommandOrControl+Shift+Z', labelKey: 'shortcut_fixed_redo' },
  { category: 'chat', accelerator: 'CommandOrControl+K', labelKey: 'chat_switcher_title' },
  { category: 'chat', accelerator: 'Alt+Up', labelKey: 'shortcut_fixed_previous_conversation' },
  { category: 'chat', accelerator: 'Alt+Down', labelKey: 'shortcut_fixed_next_conversation' },
  { category: 'chat', accelerator: 'Alt+Shift+Up', labelKey: 'shortcut_fixed_previous_unread' },
  { category: 'chat', accelerator: 'Alt+Shift+Down', labelKey: 'shortcut_fixed_next_unread' },
  { category: 'chat', accelerator: 'Up', labelKey: 'shortcut_fixed_edit_last_message' },
  { category: 'chat', accelerator: 'Escape', labelKey: 'mark_conversation_as_read' },
  { category: 'chat', accelerator: 'Shift+Escape', labelKey: 'mark_all_as_read' },
  { category: 'chat', accelerator: 'CommandOrControl+[', labelKey: 'shortcut_fixed_history_back' },
  { category: 'chat', accelerator: 'CommandOrControl+]', labelKey: 'shortcut_fixed_history_forward' },
  { category: 'chat', accelerator: 'CommandOrControl+B', labelKey: 'shortcut_fixed_format_bold' },
  { category: 'chat', accelerator: 'CommandOrControl+I', labelKey: 'shortcut_fixed_format_italic' },
  { category: 'chat', accelerator: 'CommandOrControl+E', labelKey: 'shortcut_fixed_format_code' },
  { category: 'chat', accelerator: 'CommandOrControl+Shift+X', labelKey: 'shortcut_fixed_format_strike' },
];
