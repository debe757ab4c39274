import { useEffect, useMemo } from 'react';
import { shallowEqual, useDispatch, useSelector, useStore } from 'react-redux';
import { focusComposer } from '../../composer/focus/focusComposer';
import { lookUpReactorsAsync } from '../../conversation/reactions/lookUpReactorsAsync';
import { afterPaint } from '../../foundation/afterPaint';
import { Spinner } from '../../foundation/controls/Spinner';
import { FoundCount } from '../../foundation/searching/FoundCount';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { isConversationCovered } from '../../navigation/isConversationCovered';
import { sortByNameMatch } from '../../people/picker/sortByNameMatch';
import type { ChatSearchResultPayload } from '../../server/apiSchemas/messages';
import type { Chat } from '../../server/chatAdapters/records';
import { addChats } from '../lifecycle/chatUpdates';
import { openMessageInRoom } from '../lifecycle/openMessageInRoom';
import { ErrorLine } from '../views/shared/ErrorLine';
import { AskAiChatSearch, isQuestionLikeQuery, selectCanAskChats } from './AskAiChatSearch';
import { MessageSearchResults, type MessageSearchRow } from './MessageSearchResults';
import { SearchConversationsSection } from './SearchConversationsSection';
import { SearchNoMatches } from './SearchNoMatches';
import { SearchPeopleSection } from './SearchPeopleSection';
import styles from './searchResults.module.css';
import { conversationEntries, hitAuthors, hitRecords, messageRows, peopleRows } from './searchRows';
import { useChatSearch } from './useChatSearch';

/** Returns the rows of the found messages. The rows are cached until a name or photo changes. */
function useMessageRows(hits: readonly ChatSearchResultPayload[], isOneRoom: boolean): MessageSearchRow[] {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const records = useSelector((state: RootState) => hitRecords(state, hits), shallowEqual);
  useEffect(() => {
    void dispatch(lookUpReactorsAsync(hitAuthors(hits).map(Number)));
  }, [dispatch, hits]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `records` changes whenever the data behind the rows does
  return useMemo(() => messageRows(getState(), hits, isOneRoom), [getState, hits, isOneRoom, records]);
}

interface ChatNavSearchPanelProps {
  searchText: string;
  /** The room that is searched. Null when all rooms are searched. */
  scopeRoomId: number | null;
  /** Matching chats that the chat list already shows. They are not repeated below it. */
  listedChatIds: readonly string[];
  /**
   * Called with the search text when the first result can no longer change, so that Enter can open it. Until then,
   * called with an empty string.
   */
  onFirstKnown?: (searchText: string) => void;
  onOpenConversation: (id: number, isGroupChat: boolean) => void;
}

/**
 * Shows the found messages, and the found conversations and people that the chat list doesn't show. Below them, the
 * user can send the search text to Ask AI.
 */
export function ChatNavSearchPanel(props: ChatNavSearchPanelProps) {
  const { searchText, scopeRoomId, listedChatIds, onFirstKnown, onOpenConversation } = props;
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const query = searchText.trim();
  const found = useChatSearch(query, scopeRoomId);
  const { search, conversations, people, peopleHits, messages, messageHits, shownCount, hasMore, isReadingOn } = found;

  const listed = useMemo(() => new Set(listedChatIds), [listedChatIds]);
  const entries = useMemo(
    () => (conversations === 'done' ? sortByNameMatch(conversationEntries(getState()), query) : []),
    [getState, conversations, query],
  );
  const strangers = useMemo(() => {
    const { byId } = getState().chats;
    const partners = [...entries, ...[...listed].flatMap((id) => byId.get(id) ?? [])].map(({ userId }) => userId);
    return sortByNameMatch(peopleRows(getState(), peopleHits, new Set(partners)), query);
  }, [getState, entries, listed, peopleHits, query]);
  const shownHits = useMemo(() => messageHits.slice(0, shownCount), [messageHits, shownCount]);
  const rows = useMessageRows(shownHits, scopeRoomId !== null);
  const canAsk = useSelector(selectCanAskChats) && scopeRoomId === null && isQuestionLikeQuery(query);
  const isSettled = (status: string) => status === 'done' || status === 'idle';
  const hasChats = entries.length + strangers.length > 0;
  const isFirstKnown = isSettled(conversations) && isSettled(people) && (hasChats || isSettled(messages));
  useEffect(() => {
    onFirstKnown?.(isFirstKnown ? searchText : '');
  }, [isFirstKnown, onFirstKnown, searchText]);
  if (!query) return null;

  const openConversation = (chat: Chat) => {
    // If the chat list doesn't have the chosen chat, adds it with the data of the search result, such as the name.
    if (!getState().chats.byId.has(chat.id)) dispatch(addChats({ [chat.id]: chat }));
    onOpenConversation(Number(chat.isGroupChat ? chat.teamId : chat.userId), chat.isGroupChat);
  };
  const openMessage = ({ roomId, messageId, threadRootId }: MessageSearchRow, isByMouse: boolean) => {
    const { chats, navigation } = getState();
    const isOpen = chats.byId.get(navigation.selectedChatId)?.teamId === roomId && !threadRootId;
    const focused = isConversationCovered(getState()) ? (document.activeElement as HTMLElement | null) : null;
    void dispatch(openMessageInRoom({ roomId, messageId, threadRootId }));
    // A result that was opened with Enter keeps the focus. If the composer got the focus, a second Enter would send a
    // half-written message.
    if (isOpen) afterPaint(() => (isByMouse ? focusComposer() : focused?.focus()));
  };
  const statuses = [conversations, people, messages];
  const isBusy = statuses.includes('loading');
  const hasFailed = statuses.includes('error');
  const unlisted = entries.filter(({ id }) => !listed.has(id));
  const hiddenCount = messageHits.length - shownHits.length;
  const count = listed.size + unlisted.length + strangers.length + rows.length + hiddenCount;
  const isComplete = !isBusy && !hasFailed && statuses.includes('done');
  return (
    <>
      <FoundCount search={search} count={isComplete ? count : null} hasMore={hasMore} />
      <SearchConversationsSection key={`conversations ${search}`} entries={unlisted} onOpen={openConversation} />
      <SearchPeopleSection
        key={`people ${search}`}
        people={strangers}
        onOpen={(userId) => onOpenConversation(userId, false)}
      />
      {isBusy && (
        <p className={styles.busy}>
          <Spinner size={16} />
          {translator.__('searching_word')}
        </p>
      )}
      <MessageSearchResults
        rows={rows}
        status={messages}
        hasMore={hasMore || messageHits.length > shownCount}
        loadingMore={isReadingOn}
        onShowMore={() => void found.showMore()}
        onRetry={found.retry}
        onRowClick={openMessage}
      />
      {hasFailed && messages !== 'error' && (
        <div className={styles.failed}>
          <ErrorLine text={translator.__('something_went_wrong')} onRetry={found.retry} />
        </div>
      )}
      {isComplete && count === 0 && <SearchNoMatches showAskHint={canAsk} />}
      {scopeRoomId === null && <AskAiChatSearch key={query} query={query} />}
    </>
  );
}
