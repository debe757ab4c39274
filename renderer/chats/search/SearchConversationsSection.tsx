/*
 * Lists the conversations that a search has found, each as a button that hands its chat to the
 * parent. Group chats and direct chats get different row contents, which combine the found chat
 * with live data from the store. Only the first few entries are shown until the user asks for the
 * rest.
 */
import { useState } from 'react';
import { useSelector } from 'react-redux';
import { TeamChatRow } from '../../channels/TeamChatRow';
import type { RootState } from '../../foundation/store/store';
import { UserRow } from '../../people/rows/UserRow';
import type { Chat } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { selectIsPresenceLive } from '../panel/chatPanelSelectors';
import { shownPersonOf } from '../store/directChatPerson';
import { SearchSectionLabel, SearchShowMoreButton } from './SearchSectionLabel';
import styles from './searchResults.module.css';

/**
 * The unread and mute marks come from the found chat, but the team comes from the store, so a
 * replaced team record redraws the row.
 */
function RoomContent({ chat }: { chat: Chat }) {
  const team = useSelector((state: RootState) => state.teamData.teamById.get(chat.teamId));
  const { isPublic, archived, channelLook, isUnread, unreadCount, hasImportantMessages, isMuted, muteEndTime } = chat;
  const marks = { isUnread, unreadCount, hasImportantMessages, isMuted, muteEndTime };
  const look = { isChannel: isChannelChat(chat), isPublic, archived, channelLook };
  return <TeamChatRow team={team} {...look} {...marks} />;
}

/**
 * Merges the found chat with the stored person, who may not be loaded yet. Presence is hidden for
 * the user's own notes and for service accounts.
 */
function PersonContent({ chat }: { chat: Chat }) {
  const person = useSelector((state: RootState) => state.peopleData.peopleById.get(chat.userId));
  const isConnected = useSelector(selectIsPresenceLive);
  const { isUnread, unreadCount, hasImportantMessages } = chat;
  return (
    <UserRow
      user={shownPersonOf(chat, person)}
      isUnread={isUnread}
      unreadCount={unreadCount}
      hasImportantMessages={hasImportantMessages}
      isConnectedToSocket={isConnected}
      hidePresence={chat.isNoteToSelf || Boolean(chat.serviceAccountKind)}
      showLookaheadValue
      showToolTip
    />
  );
}

interface SearchConversationsSectionProps {
  entries: readonly Chat[];
  /** Number of conversations that are shown until the user clicks "Show more". */
  cap?: number;
  onOpen: (chat: Chat) => void;
}

/**
 * With the default cap, five entries show three rows and the button, while three entries show no
 * button.
 */
export function SearchConversationsSection({ entries, cap = 3, onOpen }: SearchConversationsSectionProps) {
  // Never goes back to false here. The search panel gives the section a key with the search text,
  // so a new search starts with a short list again.
  const [isWhole, setWhole] = useState(false);
  // Must stay below `useState`, because React needs the same hooks to run on each render.
  if (entries.length === 0) return null;
  return (
    <section>
      <SearchSectionLabel label="search_section_conversations" />
      <ul className={styles.list}>
        {(isWhole ? entries : entries.slice(0, cap)).map((chat) => (
          <li key={chat.id}>
            <button type="button" className={styles.row} data-search-row="" onClick={() => onOpen(chat)}>
              {chat.isGroupChat ? <RoomContent chat={chat} /> : <PersonContent chat={chat} />}
            </button>
          </li>
        ))}
      </ul>
      {!isWhole && entries.length > cap && <SearchShowMoreButton onClick={() => setWhole(true)} />}
    </section>
  );
}
