/*
 * Draws the chat list as a stack of sections in a fixed order: pinned chats, the user's room
 * groups, channels, then direct messages. The chats and rights arrive as props, while the fold
 * state of the three built-in sections comes from the store. A click on a section header
 * dispatches the opposite of the current fold value, and the section changes once the new state
 * comes back through the store or the props. During a search, each built-in section is also told
 * whether its chats were left out while another section has hits.
 */
import { Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { openBrowseChannels } from '../../channels/browseChannels';
import { openCreateChannel } from '../../channels/createChannel';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { toggleStartChatModal } from '../../people/startChat/startChatDialogs';
import { RoomGroupMenu } from '../roomGroups/RoomGroupMenu';
import { setRoomGroupCollapsed } from '../roomGroups/roomGroupThunks';
import { DirectChatsSection } from '../rows/DirectChatsSection';
import { PinnedChatsSection } from '../rows/PinnedChatsSection';
import styles from './ChatSectionList.module.css';
import type { ChatRights } from './chatRights';
import type { ChatSections, SectionChats } from './chatSections';
import { foldSection } from './clearChatSearch';

/**
 * Takes a translation key as its label, not finished text, and translates it here. The button
 * shows only an icon, so the title is the only text that says what it adds.
 */
function AddButton({ label, onClick }: { label: string; onClick: () => void }) {
  return (
    <button
      type="button"
      className={`${controls.iconButton} ${controls.small}`}
      title={translator.__(label)}
      onClick={onClick}
    >
      <Icon icon={Plus} size={16} />
    </button>
  );
}

interface ChatSectionListProps {
  sections: ChatSections;
  /**
   * A channel section without chats is kept only if the user has group chats and may create
   * channels. For example, with hasGroupChats true, canCreateChannels false and no channel ids,
   * isAlwaysShown is false.
   */
  rights: ChatRights;
  isSearching: boolean;
  /** True when at least one section has a chat to show. */
  hasFound: boolean;
  /** Row that opens the user's chat with themselves. */
  noteToSelf: ReactNode;
}

export function ChatSectionList(props: ChatSectionListProps) {
  const { sections, rights, isSearching, hasFound, noteToSelf } = props;
  const dispatch = useDispatch<AppDispatch>();
  const navigation = useSelector((state: RootState) => state.chatNavigation);
  // A room group carries its own collapsed flag and is folded by its id through a separate thunk,
  // so the three flags from the navigation state don't cover it. With a single group, index 0 is
  // both the first and the last, and its menu gets both flags as true.
  const { pinned, groups, channels, direct } = sections;
  const { isPinnedChatCollapsed, isChannelsChatCollapsed, isActiveChatCollapsed } = navigation;
  // Decides which count isWithoutHit uses. Take a section with 5 ids, 2 of them unread, and no row
  // shown while another section has a hit: it counts as without hit, with or without the filter.
  // With 0 unread and the filter on, it doesn't, because the filter alone already leaves it empty.
  // When no section has a hit, hasFound is false and no section is marked.
  const isOnlyUnread = useSelector((state: RootState) => state.chats.isShowOnlyUnreadChats);
  // True when this section has chats, but the search finds only chats in other sections.
  const isWithoutHit = ({ ids, shown, unread }: SectionChats) =>
    isSearching && hasFound && shown.length === 0 && (isOnlyUnread ? unread.size : ids.length) > 0;
  return (
    <>
      <PinnedChatsSection
        chats={pinned}
        isWithoutHit={isWithoutHit(pinned)}
        isSearching={isSearching}
        isCollapsed={isPinnedChatCollapsed}
        onToggle={() => dispatch(foldSection('pinned-chats', !isPinnedChatCollapsed))}
      />
      {groups.map(({ id, name, collapsed, chats }, at) => (
        <DirectChatsSection
          key={id}
          title={name}
          chats={chats}
          isRoomGroup
          isAlwaysShown
          isSearching={isSearching}
          isCollapsed={collapsed}
          onToggle={() => void dispatch(setRoomGroupCollapsed(id, !collapsed))}
          emptyHint={translator.__('chat_room_group_empty')}
          headerAction={<RoomGroupMenu id={id} name={name} isFirst={at === 0} isLast={at === groups.length - 1} />}
        />
      ))}
      <DirectChatsSection
        title={translator.__('chat_channels_section')}
        chats={channels}
        isWithoutHit={isWithoutHit(channels)}
        isSearching={isSearching}
        isCollapsed={isChannelsChatCollapsed}
        onToggle={() => dispatch(foldSection('channel-chats', !isChannelsChatCollapsed))}
        isAlwaysShown={rights.hasGroupChats && (rights.canCreateChannels || channels.ids.length > 0)}
        headerAction={
          rights.canCreateChannels && (
            <AddButton label="chat_create_a_channel" onClick={() => dispatch(openCreateChannel())} />
          )
        }
        footer={
          rights.hasGroupChats && (
            <button type="button" className={styles.browse} onClick={() => dispatch(openBrowseChannels())}>
              {translator.__('chat_browse_all_channels')}
            </button>
          )
        }
      />
      <DirectChatsSection
        title={translator.__('chat_direct_messages_section')}
        chats={direct}
        isWithoutHit={isWithoutHit(direct)}
        isSearching={isSearching}
        isCollapsed={isActiveChatCollapsed}
        onToggle={() => dispatch(foldSection('active-chats', !isActiveChatCollapsed))}
        headerAction={
          rights.canStartChats && (
            <AddButton label="chat_new_message" onClick={() => dispatch(toggleStartChatModal())} />
          )
        }
        leadRow={noteToSelf}
      />
    </>
  );
}
