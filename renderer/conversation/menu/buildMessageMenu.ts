import { remindPresets } from './remindPresets';

export interface MenuItemEntry {
  type: 'item';
  action: string;
  labelKey: string;
  disabled?: true;
  danger?: true;
  submenu?: MenuItemEntry[];
  /** When a reminder is due, for example "in_1_hour". */
  preset?: string;
}

/**
 * An entry of a message's menu. Contains only plain data, because it is also sent to the host, which draws the context
 * menu. The icons are in `menuIcons.ts`.
 */
export type MenuEntry = MenuItemEntry | { type: 'separator' };

/** The actions that a message's menu offers. A missing flag means false. */
export type MenuFlags = Partial<
  Record<
    | 'canReplyInThread'
    | 'canReply'
    | 'canReplyWithClip'
    | 'canAddReaction'
    | 'canSave'
    | 'saved'
    | 'canRemind'
    | 'canPin'
    | 'pinned'
    | 'canForward'
    | 'canCopyMessage'
    | 'canCopyLink'
    | 'canMarkUnread'
    | 'canTranslate'
    | 'canReplayAnimation'
    | 'isDownloading'
    | 'canDownload'
    | 'downloadAll'
    | 'canSaveToDrive'
    | 'canOpenFileLocation'
    | 'canOpenInWeb'
    | 'canResend'
    | 'canCreateTask'
    | 'canSaveToNotepad'
    | 'canSummarizeThread'
    | 'canAskAiAboutMessage'
    | 'canEdit'
    | 'canRemoveLinkPreview'
    | 'canChooseBackup'
    | 'canDelete',
    boolean
  >
>;

const menuItem = (
  action: string,
  labelKey: string,
  options: Omit<MenuItemEntry, 'type' | 'action' | 'labelKey'> = {},
): MenuItemEntry => ({ type: 'item', action, labelKey, ...options });

const remindChoices = (): MenuItemEntry[] => [
  ...remindPresets.map(({ preset, labelKey }) => menuItem('remind', labelKey, { preset })),
  menuItem('remind_custom', 'chat_remind_pick_time'),
];

/**
 * Returns the menu entries in groups. An entry that isn't offered is false or undefined. Features that work with
 * messages add their entries here.
 */
function groupsOf(flags: MenuFlags): Array<Array<false | undefined | MenuItemEntry>> {
  const downloadKey = flags.downloadAll ? 'download_all_word' : 'download_word';
  return [
    [
      flags.canReplyInThread && menuItem('reply_in_thread', 'chat_reply_in_thread'),
      flags.canReply && !flags.canReplyInThread && menuItem('reply', 'reply'),
      flags.canReplyWithClip && menuItem('reply_with_clip', 'chat_reply_with_clip'),
      flags.canAddReaction && menuItem('add_reaction', 'chat_add_reaction'),
    ],
    [
      flags.canSave &&
        (flags.saved ? menuItem('unsave', 'chat_remove_from_saved') : menuItem('save', 'chat_save_for_later')),
      flags.canRemind && menuItem('remind', 'chat_remind_me', { submenu: remindChoices() }),
      flags.canPin && (flags.pinned ? menuItem('unpin', 'chat_unpin_message') : menuItem('pin', 'chat_pin_message')),
      flags.canForward && menuItem('forward', 'chat_forward'),
      flags.canCopyMessage && menuItem('copy_message', 'chat_copy_message'),
      flags.canCopyLink && menuItem('copy_link', 'chat_copy_link'),
      flags.canMarkUnread && menuItem('mark_unread', 'chat_mark_unread'),
      flags.canTranslate && menuItem('translate', 'chat_translate'),
      flags.canReplayAnimation && menuItem('replay_animation', 'chat_replay_animation'),
    ],
    [
      (flags.isDownloading || flags.canDownload) &&
        menuItem('download_attachment', downloadKey, flags.isDownloading ? { disabled: true } : {}),
      flags.canSaveToDrive && menuItem('save_to_drive', 'drive_save_to_drive'),
      flags.canOpenFileLocation && menuItem('open_file_location', 'open_file_location'),
      flags.canOpenInWeb && menuItem('open_in_web', 'open_in_web'),
      flags.canResend && menuItem('resend', 'resend_word'),
    ],
    [
      flags.canCreateTask && menuItem('create_task', 'create_task_from_message'),
      flags.canSaveToNotepad && menuItem('save_to_notepad', 'notepad_save_to_notepad'),
      flags.canSaveToNotepad && menuItem('add_to_note', 'notepad_add_to_note'),
      flags.canSummarizeThread && menuItem('summarize_thread', 'ask_ai_summarize_thread'),
      flags.canAskAiAboutMessage && menuItem('ask_ai_about_message', 'ask_ai_about_message'),
    ],
    [
      flags.canEdit && menuItem('edit', 'edit_message'),
      flags.canRemoveLinkPreview && menuItem('remove_link_preview', 'chat_remove_link_preview'),
      flags.canChooseBackup && menuItem('choose_backup', 'chat_choose_backup'),
      flags.canDelete && menuItem('delete', 'delete_message', { danger: true }),
    ],
  ];
}

/** Returns the menu of a message, with separators between the groups. The toolbar and the context menu both use it. */
export function buildMessageMenu(flags: MenuFlags): MenuEntry[] {
  const groups = groupsOf(flags).map((group) => group.filter((entry) => Boolean(entry)) as MenuItemEntry[]);
  return groups
    .filter((group) => group.length > 0)
    .flatMap((group, place): MenuEntry[] => (place === 0 ? group : [{ type: 'separator' }, ...group]));
}
