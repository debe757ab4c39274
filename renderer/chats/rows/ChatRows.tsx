import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import styles from './ChatRows.module.css';
import { ChatSectionRow } from './ChatSectionRow';
import { CHAT_ROW_HEIGHT, rememberListedChats } from './listedChats';
import { useNearRows } from './useNearRows';

interface ChatRowsProps {
  label: string;
  chatIds: readonly string[];
  isPinned?: boolean;
  isSearching: boolean;
  boxRef?: RefObject<HTMLUListElement | null>;
}

/** The rows of a section. Only those near what is seen are in the page, so thousands cost no more than a screenful. */
export function ChatRows({ label, chatIds, isPinned = false, isSearching, boxRef }: ChatRowsProps) {
  const ownRef = useRef<HTMLUListElement>(null);
  const box = boxRef ?? ownRef;
  const { first, end } = useNearRows(box);
  const [focusedId, setFocusedId] = useState<string | null>(null);
  useLayoutEffect(() => {
    if (box.current) rememberListedChats(box.current, chatIds);
  }, [box, chatIds]);

  const places = chatIds.slice(first, end).map((_, at) => first + at);
  // The focus must not vanish with a row that the person scrolls away from.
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
