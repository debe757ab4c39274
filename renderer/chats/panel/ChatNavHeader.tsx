/*
 * Draws the top of the chat list: the heading, the search box that the parent passes in, the
 * buttons for browsing channels and starting a chat, and a menu with the rarer commands. `rights`
 * decides which of them appear. Most clicks dispatch a thunk or an action to the store, while
 * hiding muted chats is left to the parent's callback. The menu is a separate memoized component,
 * so that it can skip renders that concern only the rest of the header.
 */
import { Compass, Eye, EyeOff, FolderPlus, Hash, MailCheck, RotateCw, SquarePen, Trash2 } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { openBrowseChannels } from '../../channels/browseChannels';
import { selectBrowseOpen } from '../../channels/channelsSelectors';
import { openCreateChannel } from '../../channels/createChannel';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import controls from '../../foundation/controls/controls.module.css';
import { DropdownDivider } from '../../foundation/controls/DropdownDivider';
import { Icon } from '../../foundation/controls/Icon';
import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { toggleStartChatModal } from '../../people/startChat/startChatDialogs';
import { openCreateRoomGroupDialog } from '../roomGroups/roomGroupDialogThunks';
import { refreshChats } from '../rooms/loadRoomList';
import { openRecentlyDeletedView } from '../views/deleted/deletedRoomThunks';
import styles from './ChatNavHeader.module.css';
import type { ChatRights } from './chatRights';

interface ChatNavHeaderProps {
  searchBox: ReactNode;
  rights: ChatRights;
  hideMuted: boolean;
  toggleHideMuted: () => void;
}

/**
 * `memo` compares each prop by identity. `searchBox` is left out of the props because a parent
 * usually creates a new element for it on each render, which would defeat the comparison. For the
 * same reason, `memo` helps only while `rights` and `toggleHideMuted` stay the same objects
 * between renders.
 */
const MoreMenu = memo(({ rights, hideMuted, toggleHideMuted }: Omit<ChatNavHeaderProps, 'searchBox'>) => {
  const dispatch = useDispatch<AppDispatch>();
  // Compares with `true`, so that a missing value counts as not loading. While the list loads, the
  // reload command is disabled, so a second reload can't be started from here.
  const isLoading = useSelector((state: RootState) => state.chats.isChatsListInProgress === true);
  // Renders the menu again when the language changes.
  useSelector((state: RootState) => state.common.appLanguage);
  return (
    <ActionsDropdown label={translator.__('more_action')} tooltip>
      <ActionsDropdownItem
        icon={<Icon icon={RotateCw} size={16} />}
        label={translator.__('reload_word')}
        disabled={isLoading}
        onClick={() => void dispatch(refreshChats({ enableSpinner: true }))}
      />
      <DropdownDivider />
      {rights.canCreateChannels && (
        <ActionsDropdownItem
          icon={<Icon icon={Hash} size={16} />}
          label={translator.__('chat_create_a_channel')}
          onClick={() => dispatch(openCreateChannel())}
        />
      )}
      <ActionsDropdownItem
        icon={<Icon icon={FolderPlus} size={16} />}
        label={translator.__('chat_room_group_new')}
        onClick={() => dispatch(openCreateRoomGroupDialog())}
      />
      {rights.canMarkAllRead && (
        <ActionsDropdownItem
          icon={<Icon icon={MailCheck} size={16} />}
          label={translator.__('mark_all_as_read')}
          onClick={() => dispatch(confirmDialogActions.openMarkAllAsReadDialog())}
        />
      )}
      <ActionsDropdownItem
        icon={<Icon icon={hideMuted ? Eye : EyeOff} size={16} />}
        label={translator.__(hideMuted ? 'show_muted_chats' : 'hide_muted_chats_caps')}
        onClick={toggleHideMuted}
      />
      {!rights.isRestricted && (
        <>
          <DropdownDivider />
          <ActionsDropdownItem
            icon={<Icon icon={Trash2} size={16} />}
            label={translator.__('chat_recently_deleted')}
            onClick={() => dispatch(openRecentlyDeletedView())}
          />
        </>
      )}
    </ActionsDropdown>
  );
});

/**
 * Everything except `searchBox` is collected in `menu` and handed on to `MoreMenu`, so a new prop
 * of the header also reaches the menu unless it is taken out here.
 */
export function ChatNavHeader({ searchBox, ...menu }: ChatNavHeaderProps) {
  const dispatch = useDispatch<AppDispatch>();
  const isBrowsing = useSelector(selectBrowseOpen);
  // Read from `menu` instead of being destructured in the parameters, because `rights` would then
  // be missing from the props spread into `MoreMenu`.
  const { rights } = menu;
  return (
    <div className={styles.header}>
      <h1 className={styles.heading}>{translator.__('chats')}</h1>
      {searchBox}
      <div className={styles.actions}>
        {!rights.isRestricted && rights.hasGroupChats && (
          <button
            type="button"
            className={`${controls.iconButton} ${styles.action}`}
            title={translator.__('chat_browse_channels')}
            aria-pressed={isBrowsing}
            onClick={() => dispatch(openBrowseChannels())}
          >
            <Icon icon={Compass} />
          </button>
        )}
        {rights.canStartChats && (
          <button
            type="button"
            className={`${controls.iconButton} ${styles.action}`}
            title={translator.__('chat_new_message')}
            onClick={() => dispatch(toggleStartChatModal())}
          >
            <Icon icon={SquarePen} />
          </button>
        )}
        <MoreMenu {...menu} />
      </div>
    </div>
  );
}
