import { collectChatTargets, type SendTarget } from '../../chats/switcher/switcherTargets';
import type { RootState } from '../../foundation/store/store';
import type { Table } from '../../foundation/store/Table';
import type { Chat } from '../../server/chatAdapters/records';
import type { SuggestedChat } from '../records/sharingRecords';

/** A chat in which a note can be posted. */
export interface SendRoom extends SendTarget {
  roomId: number;
  /** Number of people in the chat. Null when unknown. */
  memberCount: number | null;
  isNoteToSelf: boolean;
  /** Number of people in the chat who can open the whole note, if known. */
  canOpenNote?: number | null;
}

interface Sources {
  chatIds: readonly string[];
  chatsById: Table<Chat>;
  teamById: RootState['teamData']['teamById'];
  peopleById: RootState['peopleData']['peopleById'];
}

export function collectSendRooms(sources: Sources): SendRoom[] {
  const { chatsById, teamById } = sources;
  return collectChatTargets(sources).flatMap((target) => {
    const chat = chatsById.get(target.chatId);
    const roomId = Number(chat?.teamId);
    if (!chat || chat.canSendIM === false || !Number.isFinite(roomId) || roomId <= 0) return [];
    const memberCount = teamById.get(roomId)?.memberCount || chat.memberCount || null;
    return { ...target, roomId, memberCount, isNoteToSelf: chat.isNoteToSelf === true };
  });
}

const kinds: Record<SuggestedChat['kind'], SendTarget['kind']> = { direct: 'dm', channel: 'channel', group: 'group' };

/**
 * Returns the suggested chat. If the user's own list of chats contains it, adds data from that list, such as the photo.
 */
export function suggestedRoom(suggested: SuggestedChat, rooms: readonly SendRoom[]): SendRoom {
  const { room_id: roomId, name, kind, member_count: count, audience } = suggested;
  const key = `suggested:${roomId}`;
  const known = rooms.find((room) => room.roomId === Number(roomId)) ?? {
    key,
    chatId: key,
    kind: kinds[kind],
    name,
    photo: null,
    unread: false,
    lastAt: 0,
    roomId: Number(roomId),
    memberCount: null,
    isNoteToSelf: false,
  };
  return {
    ...known,
    memberCount: audience?.total ?? count ?? known.memberCount,
    canOpenNote: audience?.can_open_note ?? null,
  };
}
