import { useSelector } from 'react-redux';
import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Team } from '../../people/teams/teamDataSlice';
import type { Chat, Person } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { findChatByRoomId } from './findChatByRoomId';
import { noteToSelfTitle } from './noteToSelf';

export function nameOfChat(chat: Chat, team: Team | undefined, person: Person | undefined): string {
  if (chat.isNoteToSelf) return noteToSelfTitle(person?.name);
  const name = decodeBasicEntities((chat.isGroupChat ? team?.name : person?.name) || chat.name);
  return (name && isChannelChat(chat) ? `#${name}` : name) || translator.__('chat');
}

/** Returns the name of a chat in the store. Empty when `chat` is undefined. */
export function chatDisplayName({ teamData, peopleData }: RootState, chat: Chat | undefined): string {
  if (!chat) return '';
  return nameOfChat(chat, teamData.teamById.get(chat.teamId), peopleData.peopleById.get(chat.userId));
}

/** Returns the name of a room as the chat list shows it. If the list doesn't have the room, returns `fallback`. */
export const useRoomName = (roomId: number | null, fallback = ''): string =>
  useSelector((state: RootState) => chatDisplayName(state, findChatByRoomId(state, roomId))) || fallback;
