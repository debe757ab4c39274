import type { AppThunk } from '../../foundation/store/store';
import { addNamedPeople, type NamedPerson } from '../../people/addNamedPeople';
import { addTeams, type Team } from '../../people/teams/teamDataSlice';
import type { Chat } from '../../server/chatAdapters/records';
import { roomDisplayName } from '../../server/chatAdapters/roomTests';
import { toChat } from '../../server/chatAdapters/toChat';
import { partnerPresenceFields } from '../../server/chatAdapters/toMember';
import { eachOf, filledTextOrNull, isPayload, type Payload, unwrap } from '../../server/chatAdapters/valueRules';

/** A room as the server sent it, and the chat that it makes. */
export interface RoomRow {
  room: Payload;
  chat: Chat;
}

export function toRoomRow(answer: unknown): RoomRow | null {
  const room = unwrap(answer, 'room');
  const chat = room && toChat(room);
  return chat ? { room, chat } : null;
}

/** The rooms of a page, which some servers send as a bare list; null when the answer holds no list. */
export function toRoomRows(answer: unknown): RoomRow[] | null {
  const list = isPayload(answer) ? (answer.rooms ?? answer.conversations) : answer;
  return Array.isArray(list) ? eachOf(list, toRoomRow) : null;
}

export function roomTeamFromPayload(room: Payload, chat: Chat): Team {
  const photo = filledTextOrNull(room.image_url);
  const memberCount = Number(room.member_count) || 0;
  return {
    id: chat.teamId ?? 0,
    creatorId: Number(room.created_by_id) || 0,
    name: roomDisplayName(room) || (filledTextOrNull(room.topic) ?? ''),
    photo,
    hasDefaultImage: !photo,
    isMuted: chat.isMuted,
    muteEndTime: chat.muteEndTime ? String(chat.muteEndTime) : null,
    convSubType: chat.convSubType ?? null,
    totalActiveMembersCount: memberCount,
    lastActiveAt: chat.lastMsgCreatedAt || null,
    memberCount,
    isChatEnabled: true,
    iconProps: null,
    teamPage: '',
  };
}

/** The other person of a direct chat. */
function partnerOf({ room, chat }: RoomRow): NamedPerson | never[] {
  if (chat.isGroupChat || !chat.userId || chat.isNoteToSelf) return [];
  return { id: chat.userId, name: chat.name ?? '', photo: chat.imageUrl || null, ...partnerPresenceFields(room) };
}

export const addTeamsAndPeopleFromRooms =
  (rows: readonly RoomRow[]): AppThunk =>
  (dispatch) => {
    const groups = rows.filter(({ chat }) => chat.isGroupChat && chat.teamId);
    const teams = groups.map(({ room, chat }) => [chat.teamId, roomTeamFromPayload(room, chat)]);
    if (teams.length > 0) dispatch(addTeams({ teams: Object.fromEntries(teams) }));
    dispatch(addNamedPeople(rows.flatMap(partnerOf)));
  };
