import { GripVertical, X } from 'lucide-react';
import { memo, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { TeamChatRow } from '../../channels/TeamChatRow';
import { unmuteConversationAsync } from '../../conversation/panel/header/muteConversation';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { UNMUTE_MARK } from '../../people/rows/RowEnd';
import { UserRow } from '../../people/rows/UserRow';
import { UserStatusIndicator } from '../../people/UserStatusIndicator';
import type { Chat } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { closeChat } from '../lifecycle/closeChat';
import { selectHighlightedChatId, selectIsPresenceLive } from '../panel/chatPanelSelectors';
import { chooseChat } from '../panel/chooseChat';
import { shownPersonOf } from '../store/directChatPerson';
import { serviceAccountKindOf } from '../store/serviceAccountKindOf';
import styles from './ChatSectionRow.module.css';
import { chatPreviewText } from './chatPreviewText';
import { focusNextChat } from './listedChats';
import { cancelHoveredRoom, subscribeHoveredRoom } from './subscribeHoveredRoom';

interface ContentProps {
  chat: Chat;
  isSearching: boolean;
}

const usePreview = (chat: Chat) =>
  useSelector(({ messages, auth }: RootState) => chatPreviewText(chat, messages.byId, auth.currentUserId));

function RoomContent({ chat }: ContentProps) {
  const team = useSelector((state: RootState) => state.teamData.teamById.get(chat.teamId));
  const previewText = usePreview(chat);
  return <TeamChatRow {...chat} team={team} isChannel={isChannelChat(chat)} previewText={previewText} />;
}

function PersonContent({ chat, isSearching }: ContentProps) {
  const person = useSelector((state: RootState) => state.peopleData.peopleById.get(chat.userId));
  const isServiceAccount = useSelector((state: RootState) => Boolean(serviceAccountKindOf(chat, state.messages.byId)));
  const isConnected = useSelector(selectIsPresenceLive);
  const previewText = usePreview(chat);
  return (
    <UserRow
      {...chat}
      user={shownPersonOf(chat, person)}
      isConnectedToSocket={isConnected}
      showToolTip
      showLookaheadValue={isSearching}
      previewText={previewText}
      hidePresence={chat.isNoteToSelf || isServiceAccount}
      statusSlot={!chat.isNoteToSelf && chat.userId && <UserStatusIndicator userId={chat.userId} />}
    />
  );
}

/** Pixels that the pointer must move after a click on an unread chat before its row can be closed or unmuted. */
const AWAY_PX = 10;

interface ChatSectionRowProps {
  chatId: string;
  isPinned: boolean;
  isSearching: boolean;
}

/** A row of the chat list. Not rendered again when only other chats have changed. */
export const ChatSectionRow = memo(function ChatSectionRow({ chatId, isPinned, isSearching }: ChatSectionRowProps) {
  const dispatch = useDispatch<AppDispatch>();
  const chat = useSelector((state: RootState) => state.chats.byId.get(chatId));
  const isSelected = useSelector((state: RootState) => selectHighlightedChatId(state) === chatId);
  /**
   * The position of the last click on this row if the chat was unread, or if the click has unmuted it. Another button then
   * takes the place of the badge or icon. Users who click again, because the server is slow, would close or unmute the
   * chat.
   */
  const [clickedX, setClickedX] = useState<number | null>(null);
  if (!chat) return null;
  const isRead = chat.isFullAckReceived && !chat.unreadCount && !chat.isUnread;
  const Content = chat.isGroupChat ? RoomContent : PersonContent;
  return (
    <div
      className={`${styles.row} ${isSelected ? styles.selected : ''} ${isRead ? '' : styles.unread}`}
      data-chat-id={chatId}
      data-id={isPinned ? chatId : undefined}
      onPointerMove={({ clientX }) => {
        if (clickedX !== null && Math.abs(clientX - clickedX) > AWAY_PX) setClickedX(null);
      }}
      onPointerLeave={() => setClickedX(null)}
    >
      <button
        type="button"
        className={styles.open}
        tabIndex={-1}
        aria-current={isSelected ? 'true' : undefined}
        // `onPointerEnter` can't be used here, because it also fires when a row is scrolled under a resting pointer.
        onPointerMove={() => subscribeHoveredRoom(chat)}
        onPointerLeave={cancelHoveredRoom}
        onFocus={() => subscribeHoveredRoom(chat)}
        onBlur={cancelHoveredRoom}
        onClick={({ target, clientX, detail }) => {
          const isUnmute = clickedX === null && (target as Element).closest(`.${UNMUTE_MARK}`);
          // Leaves out the open chat. It may have opened because the user has closed the one above and is closing several.
          if (detail > 0 && (isUnmute || (!isSelected && !chat.isFullAckReceived))) setClickedX(clientX);
          if (!isUnmute) dispatch(chooseChat(chatId));
          else if (chat.teamId) void dispatch(unmuteConversationAsync(chat.teamId));
        }}
      >
        <Content chat={chat} isSearching={isSearching} />
      </button>
      {isPinned && !isSearching && (
        <button
          type="button"
          className={`item-move ${styles.move}`}
          title={translator.__(chat.isGroupChat ? 'drag_team_tooltip' : 'drag_user_tooltip')}
        >
          <Icon icon={GripVertical} size={14} />
        </button>
      )}
      {!isPinned && chat.isFullAckReceived && clickedX === null && (
        <button
          type="button"
          className={styles.close}
          title={translator.__('close_word')}
          // A left click leaves the focus in the composer, because this button disappears. A middle click takes it
          // away, because Linux would paste text there.
          onMouseDown={(event) => event.button === 0 && event.preventDefault()}
          onClick={({ currentTarget, detail }) => {
            const isByKeyboard = detail === 0;
            if (isByKeyboard) focusNextChat(currentTarget, chatId);
            dispatch(closeChat(chatId));
          }}
        >
          <Icon icon={X} size={14} />
        </button>
      )}
    </div>
  );
});
