import { useDeferredValue, useMemo, useRef, useState } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { Lazy, LazyComponent } from '../../conversation/body/markdown/LazyComponent';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import { type AppDispatch, type RootState, store } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { openChat, openNoteToSelf } from '../lifecycle/openChat';
import { NoteToSelfLeadRow } from '../navigation/NoteToSelfLeadRow';
import { refreshChats } from '../rooms/loadRoomList';
import { isChatListUnread } from '../store/unreadRules';
import { ChatViewPillsContainer } from '../views/ChatViewPillsContainer';
import { ChatNavHeader } from './ChatNavHeader';
import styles from './ChatNavPanel.module.css';
import { ChatSearchBox } from './ChatSearchBox';
import { ChatSectionList } from './ChatSectionList';
import { selectChatRights } from './chatRights';
import { allSections } from './chatSections';
import { chooseChat } from './chooseChat';
import { clearChatSearch } from './clearChatSearch';
import { mapChatNavPanelState } from './mapChatNavPanelState';
import { SearchScopeChip } from './SearchScopeChip';
import { useChatListKeys } from './useChatListKeys';
import { useChatListScroll } from './useChatListScroll';
import { useChatPanelLife } from './useChatPanelLife';
import { useChatSections } from './useChatSections';
import { useHideMuted } from './useHideMuted';
import { useListFocus } from './useListFocus';

const searchPanel = new LazyComponent(async () => (await import('../search/ChatNavSearchPanel')).ChatNavSearchPanel);

export const preloadChatSearch = () => searchPanel.preload();

/** Shown in an empty chat list: a spinner, an error, or the text that there are no chats. */
function EmptyListPlaceholder({ hasFinished, roomListError }: { hasFinished: boolean; roomListError: string | null }) {
  const dispatch = useDispatch<AppDispatch>();
  if (!hasFinished) return <ListPlaceholder state="loading" />;
  if (roomListError === null) return <ListPlaceholder state="empty" text={translator.__('no_chats_found')} />;
  return (
    <ListPlaceholder
      state="failed"
      text={translator.__('chat_list_load_failed')}
      detail={roomListError}
      onRetry={() => void dispatch(refreshChats({ enableSpinner: true }))}
    />
  );
}

/** The left panel, with the search box and the chat list. */
export function ChatNavPanel() {
  const dispatch = useDispatch<AppDispatch>();
  const panel = useSelector(mapChatNavPanelState, shallowEqual);
  const rights = useSelector(selectChatRights, shallowEqual);
  const list = useRef<HTMLDivElement>(null);
  const searchInput = useRef<HTMLInputElement>(null);
  const [hideMuted, toggleHideMuted] = useHideMuted();
  const written = useSelector((state: RootState) => state.chats.chatSearchString);
  // The search text is deferred, so that typed letters appear at once and the list follows a moment later.
  const searchText = useDeferredValue(written);
  // The latest search text whose first result is final. After Enter, the app waits for this, so that it doesn't open
  // the wrong result.
  const [settledText, setSettledText] = useState('');
  const search = searchText.trim().toLowerCase();
  const isSearching = search !== '';
  // Deferred, because showing only unread chats changes many rows. Otherwise, the clicked button would react late.
  const isOnlyUnread = useDeferredValue(panel.isShowOnlyUnreadChats);
  const { sections, isSettled } = useChatSections({ search, isOnlyUnread, hideMuted });
  const all = allSections(sections);

  const onChoose = (chatId: string) => void dispatch(chooseChat(chatId));
  useChatPanelLife(searchInput);
  const onScroll = useChatListScroll({
    list,
    search,
    isOnlyUnread,
    selectedId: panel.selectedChatId,
    isListed: all.some(({ ids }) => ids.includes(panel.selectedChatId)),
    isSettled,
  });
  useChatListKeys({
    list,
    selectedId: panel.selectedChatId,
    listIds: () => all.flatMap(({ ids }) => ids),
    isUnread: (chatId) => isChatListUnread(store.getState().chats.byId.get(chatId), hideMuted),
    onChoose,
    onMarkAllRead: () => void dispatch(confirmDialogActions.openMarkAllAsReadDialog()),
  });
  const isScopedSearch = isSearching && panel.scopeRoomId !== null;
  const hasFoundListed = !isScopedSearch && all.some(({ shown }) => shown.length > 0);
  const { listProps, onSearchKeyDown } = useListFocus({
    list,
    searchInput,
    selectedId: panel.selectedChatId,
    onChoose,
    query: written,
    isFirstKnown: searchText === written && (hasFoundListed || settledText === searchText),
  });

  const listedChatIds = useMemo(
    () => (isScopedSearch ? [] : [sections.pinned, sections.channels, sections.direct].flatMap(({ shown }) => shown)),
    [sections, isScopedSearch],
  );
  // After a sign-in, an event can add a chat before the chat list is loaded. This chat stays hidden until then, because
  // it would look like the whole list.
  const [isListAwaited, setListAwaited] = useState(!panel.hasListedChats);
  if (isListAwaited && panel.hasFinished) setListAwaited(false);
  const isBlank = !isSearching && !panel.offersNoteToSelf && (isListAwaited || !panel.hasListedChats);
  // Hides the section headers until the chats are loaded. Headers without rows would suggest that the user has no
  // chats.
  const areChatsUnknown = isBlank && (!panel.hasFinished || panel.roomListError !== null);
  const isNothingUnread =
    isOnlyUnread && !isSearching && panel.hasListedChats && all.every(({ shown }) => shown.length === 0);
  return (
    <div className={styles.panel}>
      <ChatNavHeader
        searchBox={<ChatSearchBox inputRef={searchInput} onKeyDown={onSearchKeyDown} />}
        rights={rights}
        hideMuted={hideMuted}
        toggleHideMuted={toggleHideMuted}
      />
      <SearchScopeChip onClear={() => searchInput.current?.focus()} />
      <ChatViewPillsContainer />
      <nav
        ref={list}
        className={styles.list}
        data-chat-list=""
        data-moving-rows=""
        aria-label={translator.__('chats')}
        onScroll={onScroll}
        onMouseDown={(event) => {
          // Keeps the focus in the search field when the user drags the scroll bar of the results. The next word would
          // otherwise go into the message of the open chat.
          if (isSearching && event.target === event.currentTarget) event.preventDefault();
        }}
        {...listProps}
      >
        <div>
          {!isScopedSearch && !areChatsUnknown && (
            <ChatSectionList
              sections={sections}
              rights={rights}
              isSearching={isSearching}
              hasFound={hasFoundListed}
              noteToSelf={
                panel.offersNoteToSelf && <NoteToSelfLeadRow onOpen={() => void dispatch(openNoteToSelf())} />
              }
            />
          )}
          {panel.isLoadingMoreRooms && !isSearching && (
            <p className={styles.status}>{translator.__('chat_loading_more_conversations')}</p>
          )}
          {isNothingUnread && <ListPlaceholder state="empty" text={translator.__('chat_nothing_unread')} />}
          {isSearching && (
            <Lazy
              of={searchPanel}
              until={<ListPlaceholder state="loading" />}
              props={{
                searchText,
                scopeRoomId: panel.scopeRoomId,
                listedChatIds,
                onFirstKnown: setSettledText,
                onOpenConversation: (id, isGroupChat) => {
                  dispatch(openChat(id, isGroupChat));
                  dispatch(clearChatSearch());
                },
              }}
            />
          )}
          {isBlank && <EmptyListPlaceholder {...panel} />}
        </div>
        <span className={styles.end} tabIndex={listProps.tabIndex} />
      </nav>
    </div>
  );
}
