import type { RequestNumber } from '../../foundation/session/ChangeLog';
import type { Table } from '../../foundation/store/Table';
import { chatCloseTimes } from '../../foundation/utils/chatCloseTimes';
import type { Chat } from '../../server/chatAdapters/records';
import { uniqueList } from '../store/chatIdLists';
import { hasAckableMessages } from '../store/unreadRules';
import type { RoomRow } from './roomRows';
import { withLocalChanges } from './withLocalChanges';

interface RoomPage {
  chats: Record<string, Chat>;
  pinned: string[];
  open: string[];
  /** Chats without a message since the user closed them, and without unread or unconfirmed messages. */
  closed: string[];
}

/**
 * Sorts one page of the room list into pinned, open and closed chats. Keeps changes that were made after the request.
 */
export function splitRoomPage(rows: readonly RoomRow[], known: Table<Chat>, asked: RequestNumber): RoomPage {
  const page: RoomPage = { chats: {}, pinned: [], open: [], closed: [] };
  const closeTimes = chatCloseTimes.getAll();
  for (const row of rows) {
    const chat = withLocalChanges(row.chat, known.get(row.chat.id), asked);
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
  /** The pinned or open chats on the newly loaded page, in the server's order. */
  arrived: readonly string[];
  /** Chats that now belong to another list, for example because they were pinned. */
  left: readonly string[];
  /**
   * True when a chat is already in its final place, because it came with an earlier page or moved up with a new
   * message.
   */
  isPlaced: (id: string) => boolean;
}

/**
 * Adds the chats of a newly loaded page to `ids`, in the server's order. They come before the chats whose page hasn't
 * been loaded yet.
 */
export function placeChats(ids: readonly string[], { arrived, left, isPlaced }: Placing): string[] {
  const gone = new Set(left);
  const kept = ids.filter((id) => !gone.has(id));
  const end = kept.findLastIndex(isPlaced) + 1;
  return uniqueList([...kept.slice(0, end), ...arrived, ...kept.slice(end)]);
}
