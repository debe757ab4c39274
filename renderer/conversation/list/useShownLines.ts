import { useRef, useState } from 'react';
import { useSelector, useStore } from 'react-redux';
import { getUserTimeZone } from '../../foundation/dates/timeZones';
import type { RootState } from '../../foundation/store/store';
import type { Table } from '../../foundation/store/Table';
import type { Message } from '../../server/chatAdapters/records';
import { ListScroll } from './ListScroll';
import { followKeys, noRows } from './loadedRows';
import { messageListLines, withWholeRuns } from './messageListLines';
import { opensAtEnd } from './savedScrollPositions';
import type { ScrolledChat } from './scrollPositions';
import { useDrawnRows } from './useDrawnRows';

/** Returns the lines of the list, for example messages and dates. Only those near the visible part are included. */
export function useShownLines(chatId: string, chat: ScrolledChat) {
  const store = useStore<RootState>();
  const { messageIds: keys, newMessagesLineId } = chat;
  // The list may return to older messages, or open at one from a search. If this were true even then, the newest ones
  // would be marked as read.
  const [isAtEnd, setAtEnd] = useState(opensAtEnd(chatId) && !chat.highlightMessageId);
  const [scroll] = useState(() => new ListScroll(chatId, chat, store, setAtEnd));
  const [openFolds, setOpenFolds] = useState<ReadonlySet<string>>(new Set());
  const toggleFold = (key: string) =>
    setOpenFolds((open) => new Set(open.has(key) ? [...open].filter((other) => other !== key) : [...open, key]));

  const loaded = useRef(noRows);
  const messageOf = (key: string | undefined) => store.getState().messages.byId.get(key);
  loaded.current = followKeys(loaded.current, keys, messageOf);
  const list = { keys, messageOf, newMessagesLineId, openFolds, timeZone: getUserTimeZone() };
  const rows = useDrawnRows(loaded.current, {
    startKey: () => scroll.startKey(chat),
    toWhole: (range) => withWholeRuns(list, range),
  });

  const { first, end } = rows.range;
  const isSameHere = (one: Table<Message>, other: Table<Message>) => {
    if (one === other) return true;
    for (let index = Math.max(first - 1, 0); index <= end; index += 1) {
      if (one.get(keys[index]) !== other.get(keys[index])) return false;
    }
    return true;
  };
  const messages = useSelector((state: RootState) => state.messages.byId, isSameHere);
  const lines = messageListLines({ ...list, messageOf: (key) => messages.get(key) }, rows.range);
  return { lines, rows, scroll, isAtEnd, loaded: loaded.current, toggleFold };
}
