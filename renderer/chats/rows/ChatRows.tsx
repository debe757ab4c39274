import { type MouseEvent, type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { SearchShowMoreButton } from '../search/SearchSectionLabel';
import styles from './ChatRows.module.css';
import { ChatSectionRow } from './ChatSectionRow';
import { CHAT_LIST, CHAT_ROW_HEIGHT, focusChat, rememberListedChats } from './listedChats';
import { useNearRows } from './useNearRows';

interface ChatRowsProps {
  label: string;
  chatIds: readonly string[];
  isPinned?: boolean;
  isSearching: boolean;
  boxRef?: RefObject<HTMLUListElement | null>;
}

/** Number of found chats that a section shows at first, so that the other search results below stay visible. */
const MOST_FOUND = 5;

/** The rows of a section. Only rows near the visible area are rendered, so that thousands of chats stay fast. */
function Rows({ label, chatIds, isPinned = false, isSearching, boxRef }: ChatRowsProps) {
  const ownRef = useRef<HTMLUListElement>(null);
  const box = boxRef ?? ownRef;
  const { first, end } = useNearRows(box);
  const [focusedId, setFocusedId] = useState<string | null>(null);
  useLayoutEffect(() => {
    if (box.current) rememberListedChats(box.current, chatIds);
  }, [box, chatIds]);

  const places = chatIds.slice(first, end).map((_, at) => first + at);
  // Keeps the row with the keyboard focus rendered when the user scrolls away from it, because the focus would
  // otherwise be lost.
  const focusedAt = focusedId === null ? -1 : chatIds.indexOf(focusedId);
  if (focusedAt >= 0 && !places.includes(focusedAt)) places.push(focusedAt);
  return (
    <ul
      ref={box}
      className={styles.rows}
      aria-label={label}
      style={{ height: chatIds.length * CHAT_ROW_HEIGHT }}
      onFocus={({ target }) => setFocusedId(target.closest<HTMLElement>('[data-chat-id]')?.dataset.chatId ?? null)}
      onBlur={() => setFocusedId(null)}
    >
      {places.map((place) => {
        const chatId = chatIds[place] as string;
        return (
          <li
            key={chatId}
            className={styles.place}
            style={{ top: place * CHAT_ROW_HEIGHT, height: CHAT_ROW_HEIGHT }}
            aria-setsize={chatIds.length}
            aria-posinset={place + 1}
          >
            <ChatSectionRow chatId={chatId} isPinned={isPinned} isSearching={isSearching} />
          </li>
        );
      })}
    </ul>
  );
}

/** The chats of a section. During a search, shows only the first results and a button for the rest. */
export function ChatRows(props: ChatRowsProps) {
  const { chatIds, isSearching } = props;
  const search = useSelector((state: RootState) => (isSearching ? state.chats.chatSearchString : ''));
  const [wholeSearch, setWholeSearch] = useState<string | null>(null);
  const isCut = isSearching && search !== wholeSearch && chatIds.length > MOST_FOUND;
  const shown = useMemo(() => (isCut ? chatIds.slice(0, MOST_FOUND) : chatIds), [isCut, chatIds]);
  const showAll = ({ currentTarget, detail }: MouseEvent) => {
    const list = currentTarget.closest<HTMLElement>(`[${CHAT_LIST}]`);
    // The "Show more" button disappears. If it had the focus, because the user has pressed it with the keyboard, the
    // focus moves to the last row above it.
    if (list && detail === 0) focusChat(list, shown.at(-1) ?? '');
    setWholeSearch(search);
  };
  return (
    <>
      <Rows {...props} chatIds={shown} />
      {isCut && <SearchShowMoreButton onClick={showAll} />}
    </>
  );
}
