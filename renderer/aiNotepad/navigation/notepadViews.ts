/*
 * Lists the fixed places of the notepad as plain data, each with the selection it stands for, a
 * text key and an icon. The order in the arrays is the order on screen.
 */
import { CircleCheckBig, type LucideIcon, MicVocal, NotebookPen, Settings, Trash2, Users } from 'lucide-react';
import type { ListSelection } from '../list/listViewStorage';

export interface NotepadPlace {
  selection: ListSelection;
  /**
   * Key of a text, translated when the place is drawn. It also serves as the React key, so it must
   * be unique within its list.
   */
  label: string;
  icon: LucideIcon;
}

/** Built-in lists of notes, such as the trash. */
export const notepadViews: readonly NotepadPlace[] = [
  { selection: { kind: 'view', key: 'all' }, label: 'ai_notepad_view_all_notes', icon: NotebookPen },
  { selection: { kind: 'view', key: 'shared' }, label: 'ai_notepad_view_shared', icon: Users },
  { selection: { kind: 'view', key: 'meetings' }, label: 'ai_notepad_view_meetings', icon: MicVocal },
  { selection: { kind: 'view', key: 'trash' }, label: 'ai_notepad_view_trash', icon: Trash2 },
];

/** Pages of the notepad that aren't lists of notes. */
export const notepadSurfaces: readonly NotepadPlace[] = [
  {
    selection: { kind: 'surface', key: 'my_action_items' },
    label: 'ai_notepad_tab_my_action_items',
    icon: CircleCheckBig,
  },
];

/**
 * Kept out of the arrays because it is drawn by itself, in the footer.
 */
export const notepadSettings: NotepadPlace = {
  selection: { kind: 'surface', key: 'settings' },
  label: 'ai_notepad_settings',
  icon: Settings,
};
