import type { Asked } from '../../foundation/session/ChangeLog';
import type { Table } from '../../foundation/store/Table';
import { chatCloseTimes } from '../../foundation/utils/chatCloseTimes';
import type { Chat } from '../../server/chatAdapters/records';
import { uniqueList } from '../store/chatIdLists';
import { hasAckableMessages } from '../store/unreadRules';
import type { RoomRow } from './roomRows';
import { upToDate } from './upToDate';

interface RoomPage {
  chats: Record<string, Chat>;
  pinned: string[];
  open: string[];
  /** Chats that the user has closed, and that have had no new message since. */
  closed: string[];
}

/** Sorts the chats of a page into lists. Changes that were made after the request are not overwritten. */
export function splitRoomPage(rows: readonly RoomRow[], known: Table<Chat>, asked: Asked): RoomPage {
  const page: RoomPage = { chats: {}, pinned: [], open: [], closed: [] };
  const closeTimes = chatCloseTimes.getAll();
  for (const row of rows) {
    const chat = upToDate(row.chat, known.get(row.chat.id), asked);
    const { id } = chat;
    page.chats[id] = chat;
    const closedAt = closeTimes[id];
    const isQuiet = !chat.unreadCount && !hasAckableMessages(chat);
    if (chat.isPinned) page.pinned.push(id);
    else if (closedAt && isQuiet && chat.lastMsgCreatedAt <= closedAt) page.closed.push(id);
    else {
      page.open.push(id);
      if (closedAt) chatCloseTimes.del(id);
    }
  }
  return page;
}

interface Placing {
  /** The chats of the page, in the server's order. */
  arrived: readonly string[];
  /** Chats that belong to another list according to this page. */
  left: readonly string[];
  /**
   * True when a chat is already in its final place, because of an earlier page or a new message that has moved it up.
   */
  isPlaced: (id: string) => boolean;
}

/**
 * Returns a list to which the chats of one more page were added, in the server's order. Chats whose page hasn't arrived
 * yet come after the added ones.
 */
export function placeChats(ids: readonly string[], { arrived, left, isPlaced }: Placing): string[] {
  const gone = new Set(left);
  const kept = ids.filter((id) => !gone.has(id));
  const end = kept.findLastIndex(isPlaced) + 1;
  return uniqueList([...kept.slice(0, end), ...arrived, ...kept.slice(end)]);
}
