/*
 * Builds the entries of a notebook's context menu from a fixed, ordered list. Two separate
 * questions are settled for each entry: whether it is offered, which depends on its callback and
 * the notebook's rights, and whether it is enabled, which depends on canEdit. Entries that aren't
 * offered are left out, and the others get their translated label and icon.
 */
import { FilePlus2, type LucideIcon, Pencil, Trash2, UserMinus, Users } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadNotebook } from '../records/notebookRecords';
import type { ContextMenuItem } from './NotepadContextMenu';

/** Actions for a notebook. Those without a callback aren't offered. */
export interface NotebookActions {
  /**
   * Called with the new title once the rename field ends. The menu entry itself only calls
   * onStartRename.
   */
  onRenameNotebook?: (id: Id, title: string) => void;
  onDeleteNotebook?: (notebook: NotepadNotebook) => void;
  onShareNotebook?: (notebook: NotepadNotebook) => void;
  onLeaveNotebook?: (notebook: NotepadNotebook) => void;
  onNewNoteInNotebook?: (id: Id) => void;
}

interface Entry {
  key: string;
  label: string;
  icon: LucideIcon;
  isOffered: boolean;
  danger?: boolean;
  /**
   * Keeps the entry enabled when canEdit is false.
   */
  worksOffline?: boolean;
  onSelect: () => void;
}

export function notebookMenuItems(
  notebook: NotepadNotebook,
  actions: NotebookActions,
  { canEdit, onStartRename }: { canEdit: boolean; onStartRename: () => void },
): ContextMenuItem[] {
  const { onRenameNotebook, onDeleteNotebook, onShareNotebook, onLeaveNotebook, onNewNoteInNotebook } = actions;
  // Absent rights are treated differently: sharing and leaving need an explicit true, whereas
  // deleting is offered unless canDelete is false.
  const { canManageSharing, canViewSharing, canLeave, canDelete } = notebook;
  const entries: Entry[] = [
    {
      key: 'rename',
      label: 'ai_notepad_menu_rename',
      icon: Pencil,
      isOffered: onRenameNotebook !== undefined,
      onSelect: onStartRename,
    },
    {
      key: 'new_note',
      label: 'ai_notepad_menu_new_note_here',
      icon: FilePlus2,
      isOffered: onNewNoteInNotebook !== undefined,
      worksOffline: true,
      onSelect: () => onNewNoteInNotebook?.(notebook.id),
    },
    {
      key: 'share',
      label: 'ai_notepad_menu_share_notebook',
      icon: Users,
      isOffered: onShareNotebook !== undefined && (canManageSharing === true || canViewSharing === true),
      onSelect: () => onShareNotebook?.(notebook),
    },
    {
      key: 'leave',
      label: 'ai_notepad_leave_action',
      icon: UserMinus,
      isOffered: onLeaveNotebook !== undefined && canLeave === true,
      danger: true,
      onSelect: () => onLeaveNotebook?.(notebook),
    },
    {
      key: 'delete',
      label: 'ai_notepad_menu_delete_notebook',
      icon: Trash2,
      isOffered: onDeleteNotebook !== undefined && canDelete !== false,
      danger: true,
      onSelect: () => onDeleteNotebook?.(notebook),
    },
  ];
  // Spreading a false or undefined value adds no properties, so ordinary entries carry no danger
  // or disabled key. With canEdit false, "new_note" stays enabled and the rest are disabled with a
  // title that gives the reason. Each danger entry gets its own divider.
  return entries
    .filter(({ isOffered }) => isOffered)
    .map(({ key, label, icon, danger, worksOffline, onSelect }) => ({
      key,
      label: translator.__(label),
      icon: <Icon icon={icon} size={16} />,
      onSelect,
      ...(danger && { danger, dividerBefore: true }),
      ...(!canEdit && !worksOffline && { disabled: true, title: translator.__('ai_notepad_notebook_offline') }),
    }));
}
