/*
 * Builds the entries of a note's context menu and decides which of them can be chosen.
 * `noteMenuItems` derives the reasons and permissions from the note, the connection and the
 * platform, and `item` turns each set of rules into an entry with translated text. The entries
 * carry only an action key, so the caller has to attach what happens on selection.
 */
import {
  AppWindow,
  ArchiveRestore,
  FolderInput,
  Link,
  type LucideIcon,
  MessageSquareShare,
  Pencil,
  Pin,
  PinOff,
  SquareArrowOutUpRight,
  Trash2,
} from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { noteStatusChipKind } from '../controls/NoteStatusChip';
import type { ContextMenuItem } from '../navigation/NotepadContextMenu';
import { isLocalNoteId } from '../notesCache/noteKeys';
import type { NotepadMeeting } from '../records/meetingRecords';
import { isMeetingPinned } from '../selectors/meetingSelectors';

export type NoteMenuAction =
  'open' | 'window' | 'rename' | 'move' | 'pin' | 'send' | 'copy_link' | 'delete' | 'restore';

type NoteMenuItem = Omit<ContextMenuItem, 'onSelect' | 'key'> & { key: NoteMenuAction };

interface MenuPlace {
  isOnline: boolean;
  isDesktop: boolean;
}

const OFFLINE = 'ai_notepad_offline_action_hint';
/**
 * Despite its name, this text is also the reason for other actions than moving, such as renaming
 * or copying the link.
 */
const NOT_SYNCED = 'ai_notepad_move_needs_sync';

interface ItemRules {
  /** Translation key of the text that says why the action is disabled. */
  reason?: string | null;
  /**
   * Defaults to true if there is a reason. An explicit value takes precedence over the reason.
   */
  disabled?: boolean;
  danger?: boolean;
}

function item(key: NoteMenuAction, label: string, icon: LucideIcon, rules: ItemRules = {}): NoteMenuItem {
  const { reason, disabled = Boolean(reason), danger } = rules;
  return {
    key,
    label: translator.__(label),
    icon: <Icon icon={icon} size={16} />,
    disabled,
    ...(reason && { title: translator.__(reason) }),
    ...(danger && { danger, dividerBefore: true }),
  };
}

/** True while the meeting is being recorded or saved. */
const isBeingCaptured = ({ status }: NotepadMeeting): boolean =>
  ['recording', 'saving'].includes(noteStatusChipKind(status) ?? '');

/**
 * A missing `can_delete` counts as permission; only an explicit false forbids deleting.
 */
export const canDeleteNote = (note: NotepadMeeting): boolean =>
  !note.deleted_at && note.can_delete !== false && !isBeingCaptured(note);

/** Returns the items of a note's menu. Impossible actions are disabled, some with a reason. */
export function noteMenuItems(note: NotepadMeeting, { isOnline, isDesktop }: MenuPlace): NoteMenuItem[] {
  const offline = isOnline ? null : OFFLINE;
  const open = item('open', 'ai_notepad_menu_open', SquareArrowOutUpRight);
  // A deleted note offers nothing but these two actions, and only restoring needs a connection.
  if (note.deleted_at) return [open, item('restore', 'ai_notepad_restore', ArchiveRestore, { reason: offline })];

  const notSynced = isLocalNoteId(note.id) ? NOT_SYNCED : null;
  // The missing sync takes precedence: a local note shows that reason even when the device is
  // offline too.
  const reason = notSynced ?? offline;
  // `disabled` is set explicitly because a missing permission has no reason text. A synced note
  // with `can_edit` false is disabled without a hint when online, and with the offline hint when
  // offline.
  const ifAllowed = (isAllowed: boolean): ItemRules => ({ reason, disabled: !isAllowed || reason !== null });
  const canEdit = note.can_edit !== false;
  // Only an explicit false means that the note has no AI lifecycle. If the field is missing, the
  // status must be completed.
  const isReady = note.status === 'completed' || note.has_ai_lifecycle === false;
  const pinned = isMeetingPinned(note);
  // Opening and deleting depend on neither the connection nor the sync. The separate window and
  // the link only need a synced note, so they also work offline.
  return [
    open,
    ...(isDesktop ? [item('window', 'ai_notepad_open_in_window', AppWindow, { reason: notSynced })] : []),
    item('rename', 'ai_notepad_menu_rename', Pencil, ifAllowed(canEdit)),
    item('move', 'ai_notepad_menu_move', FolderInput, ifAllowed(note.can_change_notebook !== false)),
    item('pin', pinned ? 'ai_notepad_unpin' : 'ai_notepad_pin', pinned ? PinOff : Pin, ifAllowed(canEdit)),
    item('send', 'ai_notepad_send_to_chat', MessageSquareShare, ifAllowed(isReady)),
    item('copy_link', 'ai_notepad_menu_copy_link', Link, { reason: notSynced }),
    item('delete', 'ai_notepad_delete', Trash2, { disabled: !canDeleteNote(note), danger: true }),
  ];
}
