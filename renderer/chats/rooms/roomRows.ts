import type { RequestNumber } from '../../foundation/session/ChangeLog';
import type { AppThunk } from '../../foundation/store/store';
import { addNamedPeople, type NamedPerson } from '../../people/addNamedPeople';
import { roomTeamFromPayload } from '../../people/teams/roomTeamFromPayload';
import { addTeams } from '../../people/teams/teamDataSlice';
import type { Chat } from '../../server/chatAdapters/records';
import { toChat } from '../../server/chatAdapters/toChat';
import { partnerPresenceFields } from '../../server/chatAdapters/toMember';
import { eachOf, isPayload, type Payload, unwrap } from '../../server/chatAdapters/valueRules';
import { isRoomReloadedSince } from '../store/chatOverlay';

/** A room from the server, and the chat record created from it. */
export interface RoomRow {
  room: Payload;
  chat: Chat;
}

export function toRoomRow(payload: unknown): RoomRow | null {
  const room = unwrap(payload, 'room');
  const chat = room && toChat(room);
  return chat ? { room, chat } : null;
}

/**
 * Returns the rooms of a page, which some servers send as a bare array. Null when the response contains no list of
 * rooms.
 */
export function toRoomRows(response: unknown): RoomRow[] | null {
  const list = isPayload(response) ? (response.rooms ?? response.conversations) : response;
  return Array.isArray(list) ? eachOf(list, toRoomRow) : null;
}

/** Returns the other user of a direct chat. For all other chats, returns an empty list, which `flatMap` leaves out. */
function partnerOf({ room, chat }: RoomRow): NamedPerson | never[] {
  if (chat.isGroupChat || !chat.userId || chat.isNoteToSelf) return [];
  return { id: chat.userId, name: chat.name ?? '', photo: chat.imageUrl || null, ...partnerPresenceFields(room) };
}

/**
 * Stores the names and pictures of rooms and people. `asked` is the number of the request that returned these rooms. If
 * a room was loaded again since then, its newer name and picture stay.
 */
export const addTeamsAndPeopleFromRooms =
  (received: readonly RoomRow[], asked?: RequestNumber): AppThunk =>
  (dispatch) => {
    const rows = received.filter(({ chat }) => asked === undefined || !isRoomReloadedSince(chat.id, asked));
    const groups = rows.filter(({ chat }) => chat.isGroupChat && chat.teamId);
    const teams = groups.map(({ room, chat }) => [chat.teamId, roomTeamFromPayload(room, chat)]);
    if (teams.length > 0) dispatch(addTeams({ teams: Object.fromEntries(teams) }));
    dispatch(addNamedPeople(rows.flatMap(partnerOf)));
  };
