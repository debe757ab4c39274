/*
 * Defines the entries of the conversation's dropdown menus. Most of them only tie an icon to a
 * translation key and pass on the caller's `onClick` through `IconMenuItem`, which translates the
 * key and builds the dropdown entry. They read no store and hold no state, so the menu that uses
 * them decides which ones to show and what each click does. Radio entries go through `MenuChoice`
 * instead, because they have to show which choice is on.
 */
import {
  CheckCheck,
  Copy,
  ExternalLink,
  File,
  Link,
  LogOut,
  type LucideIcon,
  MessageSquareX,
  Pencil,
  Pin,
  PinOff,
  RefreshCw,
  Search,
  Settings,
  Trash2,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { ActionsDropdownItem } from '../../../foundation/controls/ActionsDropdown';
import { DropdownDivider } from '../../../foundation/controls/DropdownDivider';
import { Icon } from '../../../foundation/controls/Icon';
import { MenuChoice } from '../../../foundation/controls/MenuChoice';
import { translator } from '../../../foundation/text/translator';

interface ItemProps {
  onClick: () => void;
}

interface IconMenuItemProps extends ItemProps {
  icon: LucideIcon;
  /**
   * A translation key, not the text itself. `IconMenuItem` looks it up at each render.
   */
  labelKey: string;
  danger?: boolean;
  testId?: string;
}

/**
 * Icon and key are taken out because the dropdown entry needs them in another form. The remaining
 * props, `onClick`, `danger` and `testId`, go through as they are.
 */
export const IconMenuItem = ({ icon, labelKey, ...props }: IconMenuItemProps) => (
  <ActionsDropdownItem icon={<Icon icon={icon} />} label={translator.__(labelKey)} {...props} />
);

const SearchMenuItem = (props: ItemProps) => (
  <IconMenuItem icon={Search} labelKey="chat_search_in_conversation" {...props} />
);
const SharedFilesMenuItem = (props: ItemProps) => <IconMenuItem icon={File} labelKey="shared_files" {...props} />;
export const PinChatMenuItem = (props: ItemProps) => <IconMenuItem icon={Pin} labelKey="pin_item" {...props} />;
export const UnpinChatMenuItem = (props: ItemProps) => <IconMenuItem icon={PinOff} labelKey="unpin_item" {...props} />;
export const EditChatMenuItem = (props: ItemProps) => <IconMenuItem icon={Pencil} labelKey="edit_group" {...props} />;
export const CopyChatLinkMenuItem = (props: ItemProps) => (
  <IconMenuItem icon={Link} labelKey="chat_copy_link" testId="copy-chat-link" {...props} />
);
export const CopyHistoryMenuItem = (props: ItemProps) => (
  <IconMenuItem icon={Copy} labelKey="copy_chat_history" {...props} />
);
export const RefreshChatMenuItem = (props: ItemProps) => (
  <IconMenuItem icon={RefreshCw} labelKey="refresh_messages" {...props} />
);
export const MarkReadMenuItem = (props: ItemProps) => (
  <IconMenuItem icon={CheckCheck} labelKey="mark_conversation_as_read" {...props} />
);
export const DeleteMessagesMenuItem = (props: ItemProps) => (
  <IconMenuItem icon={MessageSquareX} labelKey="delete_messages" {...props} />
);
export const LeaveChatMenuItem = (props: ItemProps) => <IconMenuItem icon={LogOut} labelKey="leave_group" {...props} />;
export const DeleteChatMenuItem = (props: ItemProps) => (
  <IconMenuItem icon={Trash2} labelKey="chat_delete_for_everyone" danger testId="menu-delete-group" {...props} />
);
export const ConversationSettingsMenuItem = (props: ItemProps) => (
  <IconMenuItem icon={Settings} labelKey="chat_conversation_settings" testId="menu-conversation-settings" {...props} />
);

/**
 * Hands on `onClick` by name instead of spreading its props, since `isGroupChat` only picks the
 * label and means nothing to the entry below.
 */
export const OpenInBrowserMenuItem = ({ isGroupChat, onClick }: ItemProps & { isGroupChat: boolean }) => (
  <IconMenuItem
    icon={ExternalLink}
    labelKey={isGroupChat ? 'open_team_in_browser' : 'open_chat_in_browser'}
    onClick={onClick}
  />
);

interface MenuRadioButtonProps extends ItemProps {
  label: ReactNode;
  icon?: LucideIcon;
  title?: string;
  checked: boolean;
  disabled?: boolean;
}

/** A menu entry from a group in which only one entry can be selected. A click on the selected one does nothing. */
export function MenuRadioButton({ label, icon, title, checked, disabled, onClick }: MenuRadioButtonProps) {
  // The check sits in the handler, so the selected entry still looks enabled and `disabled` stays
  // free for choices that can't be made. Callers can take each call of `onClick` as a real change.
  return (
    <MenuChoice
      isOneOfSeveral
      label={label}
      icon={icon && <Icon icon={icon} />}
      title={title}
      isOn={checked}
      disabled={disabled}
      onClick={() => !checked && onClick()}
    />
  );
}

interface CompactHeaderItemsProps {
  /**
   * Without it the search entry is left out. The divider still has the shared-files entry above
   * it.
   */
  onSearch?: () => void;
  onOpenFiles: () => void;
}

/** Menu entries for the buttons that don't fit into a narrow header. */
export const CompactHeaderItems = ({ onSearch, onOpenFiles }: CompactHeaderItemsProps) => (
  <>
    {onSearch && <SearchMenuItem onClick={onSearch} />}
    <SharedFilesMenuItem onClick={onOpenFiles} />
    <DropdownDivider />
  </>
);
