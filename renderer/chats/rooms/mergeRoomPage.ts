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
  /** Chats that the person closed, and where nothing has happened since. */
  closed: string[];
}

/** The page's chats, with what was changed here since it was asked for, and the list that each belongs to. */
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
  /** In the server's order. */
  arrived: readonly string[];
  /** Chats that the page puts into another list. */
  left: readonly string[];
  /** Whether a chat stands where it belongs: an earlier page brought it, or something new has moved it up since. */
  isPlaced: (id: string) => boolean;
}

/** A list with the chats of one more page in their order. The others stay below until their own page comes. */
export function placeChats(ids: readonly string[], { arrived, left, isPlaced }: Placing): string[] {
  const gone = new Set(left);
  const kept = ids.filter((id) => !gone.has(id));
  const end = kept.findLastIndex(isPlaced) + 1;
  return uniqueList([...kept.slice(0, end), ...arrived, ...kept.slice(end)]);
}
