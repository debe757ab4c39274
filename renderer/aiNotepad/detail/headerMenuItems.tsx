/*
 * Turns a note and a set of callbacks into ordered lists of menu items, so that a menu can draw
 * them without knowing the rules. The builders first describe each possible item with its
 * visibility, disabled state and hint, and a final filter drops the hidden ones. Some items
 * disappear when their callback is missing, while others stay in the list without `onSelect`, so a
 * menu has to treat a missing `onSelect` as not available. `isOnline` counts as true if it isn't
 * given. Nothing is stored here, so the lists must be built again when the note or the actions
 * change.
 */
import {
  AppWindow,
  ArrowRightLeft,
  AudioLines,
  Building2,
  ClipboardList,
  Copy,
  ExternalLink,
  Headphones,
  Link,
  type LucideIcon,
  PictureInPicture2,
  Pin,
  PinOff,
  Sparkles,
  Trash2,
  UserMinus,
} from 'lucide-react';
import { translator } from '../../foundation/text/translator';
import type { NotepadMeeting } from '../records/meetingRecords';
import { isMeetingPinned } from '../selectors/meetingSelectors';
import { offlineHint } from './offlineHint';

/**
 * What the menu item for the audio overview does next: play it, wait for it, or create it. Without
 * a state, the item is hidden.
 */
export type AudioOverviewOffer = 'listen' | 'generating' | 'generate';

/** Actions for a note. Those without a callback are hidden or disabled. */
export interface HeaderActions {
  canShare?: boolean;
  /**
   * Hides the delete item if false. A missing value counts as true.
   */
  canDelete?: boolean;
  isOnline?: boolean;
  keepOnTop?: boolean;
  audioOverviewState?: AudioOverviewOffer | null;
  linkedAccountName?: string | null;
  loggedActivityAccountName?: string | null;
  onShare?: () => void;
  onSendToChat?: () => void;
  onAskAiAboutMeeting?: () => void;
  onConvertToMeetingNote?: () => void;
  onCopyNotes?: () => void;
  onAudioOverview?: () => void;
  onCustomerAccount?: () => void;
  onLogActivity?: () => void;
  onOpenLoggedActivity?: () => void;
  onTogglePinned?: () => void;
  onCopyLink?: () => void;
  onOpenInWindow?: () => void;
  onToggleKeepOnTop?: () => void;
  onOpenInWeb?: () => void;
  onLeave?: () => void;
  onDelete?: () => void;
  onRestore?: () => void;
}

export interface HeaderMenuItem {
  key: string;
  label: string;
  icon: LucideIcon;
  /**
   * A missing value counts as shown, so items that are always visible leave it out.
   */
  isShown?: boolean;
  disabled?: boolean;
  title?: string;
  danger?: boolean;
  isBusy?: boolean;
  /** Only set for items that can be switched on and off. */
  checked?: boolean;
  onSelect?: () => void;
}

export const isCompleted = ({ status }: NotepadMeeting): boolean => status === 'completed';
/**
 * Only an explicit false marks a typed note. A note without the field counts as an AI note.
 */
export const isAiNote = ({ has_ai_lifecycle: hasLifecycle }: NotepadMeeting): boolean => hasLifecycle !== false;

/**
 * Adds the name after a dot, as in 'Account · Acme'. With a missing or empty name, the text stays
 * as it is.
 */
const withName = (text: string, name: string | null | undefined) => (name ? `${text} · ${name}` : text);

function audioOverviewItem(meeting: NotepadMeeting, actions: HeaderActions): HeaderMenuItem {
  const { audioOverviewState: state, isOnline = true, onAudioOverview } = actions;
  // Creating an overview needs the server. `listen` is left enabled offline.
  const isOffline = state === 'generate' && !isOnline;
  // A missing state falls back to `generate`, so the text key below is valid even for an item that
  // is then hidden. For `listen`, the key is `ai_notepad_audio_overview_listen_action`.
  const name = state === 'listen' ? 'listen' : state === 'generating' ? 'generating' : 'generate';
  return {
    key: 'audio-overview',
    label: translator.__(`ai_notepad_audio_overview_${name}_action`),
    icon: state === 'listen' ? Headphones : AudioLines,
    isBusy: state === 'generating',
    isShown: isAiNote(meeting) && Boolean(state) && onAudioOverview !== undefined,
    disabled: !isCompleted(meeting) || state === 'generating' || isOffline,
    title: isOffline ? offlineHint(isOnline) : undefined,
    onSelect: onAudioOverview,
  };
}

/**
 * The second item depends on whether there is a logged activity to open. If so, opening it takes
 * the place of logging one, and this item stays enabled offline, because `needsServer` isn't
 * applied to it.
 */
function accountItems(actions: HeaderActions): HeaderMenuItem[] {
  const { isOnline = true, onCustomerAccount, onOpenLoggedActivity, onLogActivity } = actions;
  const needsServer = { disabled: !isOnline, title: offlineHint(isOnline) };
  return [
    {
      key: 'account',
      label: withName(translator.__('ai_notepad_customer_account'), actions.linkedAccountName),
      icon: Building2,
      isShown: onCustomerAccount !== undefined,
      ...needsServer,
      onSelect: onCustomerAccount,
    },
    onOpenLoggedActivity
      ? {
          key: 'logged-activity',
          label: withName(translator.__('ai_notepad_open_logged_activity'), actions.loggedActivityAccountName),
          icon: ClipboardList,
          onSelect: onOpenLoggedActivity,
        }
      : {
          key: 'log-activity',
          label: translator.__('ai_notepad_log_activity'),
          icon: ClipboardList,
          isShown: onLogActivity !== undefined,
          ...needsServer,
          onSelect: onLogActivity,
        },
  ];
}

function convertItem(meeting: NotepadMeeting, { isOnline = true, onConvertToMeetingNote }: HeaderActions) {
  // Either form of the text is enough, the HTML or the plain one.
  const hasBody = Boolean(meeting.notes_html || meeting.notes);
  // Set only while online, so a note without text shows the offline hint first, and the hint about
  // the missing text once the connection is back.
  const needsBody = isOnline && !hasBody ? translator.__('ai_notepad_convert_needs_body') : undefined;
  return {
    key: 'convert',
    label: translator.__('ai_notepad_convert_to_meeting_note'),
    icon: ArrowRightLeft,
    isShown: !isAiNote(meeting),
    disabled: !hasBody || !isOnline,
    title: offlineHint(isOnline) ?? needsBody,
    onSelect: onConvertToMeetingNote,
  };
}

/** Menu items of a note, except for those in `leavingMenuItems`. */
export function headerMenuItems(meeting: NotepadMeeting, actions: HeaderActions): HeaderMenuItem[] {
  // `isOnline` is read here for `ask-ai` alone. The helpers get the whole `actions` object and
  // apply the same default themselves.
  const { isOnline = true, onCopyLink } = actions;
  // Changes the label and icon of the pin item, while its key remains `pin` in both states.
  const isPinned = isMeetingPinned(meeting);
  const items: HeaderMenuItem[] = [
    {
      key: 'ask-ai',
      label: translator.__('ai_notepad_ask_ai_about_meeting'),
      icon: Sparkles,
      disabled: (isAiNote(meeting) && !isCompleted(meeting)) || !isOnline,
      title: offlineHint(isOnline),
      onSelect: actions.onAskAiAboutMeeting,
    },
    convertItem(meeting, actions),
    { key: 'copy', label: translator.__('ai_notepad_copy_notes'), icon: Copy, onSelect: actions.onCopyNotes },
    audioOverviewItem(meeting, actions),
    ...accountItems(actions),
    {
      key: 'pin',
      label: translator.__(isPinned ? 'ai_notepad_unpin' : 'ai_notepad_pin'),
      icon: isPinned ? PinOff : Pin,
      onSelect: actions.onTogglePinned,
    },
    {
      key: 'copy-link',
      label: translator.__('ai_notepad_menu_copy_link'),
      icon: Link,
      title: onCopyLink ? undefined : translator.__('ai_notepad_move_needs_sync'),
      onSelect: onCopyLink,
    },
    {
      key: 'open-in-window',
      label: translator.__('ai_notepad_open_in_window'),
      icon: AppWindow,
      isShown: actions.onOpenInWindow !== undefined,
      onSelect: actions.onOpenInWindow,
    },
    {
      key: 'keep-on-top',
      label: translator.__('ai_notepad_keep_on_top'),
      icon: PictureInPicture2,
      isShown: actions.onToggleKeepOnTop !== undefined,
      checked: actions.keepOnTop ?? false,
      onSelect: actions.onToggleKeepOnTop,
    },
    {
      key: 'open-in-web',
      label: translator.__('ai_notepad_open_in_web'),
      icon: ExternalLink,
      disabled: !isCompleted(meeting),
      onSelect: actions.onOpenInWeb,
    },
  ];
  // Disabled items stay in the list, so the user can still see them and their hints.
  return items.filter(({ isShown = true }) => isShown);
}

/** Menu items for removing the user's own access to a note, and for deleting the note. */
export function leavingMenuItems({ canDelete = true, isOnline = true, onLeave, onDelete }: HeaderActions) {
  const items: HeaderMenuItem[] = [
    {
      key: 'leave',
      label: translator.__('ai_notepad_leave_action'),
      icon: UserMinus,
      isShown: onLeave !== undefined,
      disabled: !isOnline,
      title: offlineHint(isOnline),
      danger: true,
      onSelect: onLeave,
    },
    {
      key: 'delete',
      label: translator.__('ai_notepad_delete'),
      icon: Trash2,
      isShown: canDelete,
      danger: true,
      onSelect: onDelete,
    },
  ];
  return items.filter(({ isShown = true }) => isShown);
}
