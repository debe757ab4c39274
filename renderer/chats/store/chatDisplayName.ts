import { useSelector } from 'react-redux';
import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Team } from '../../people/teams/teamDataSlice';
import type { Chat, Person } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomTests';
import { findChatByRoomId } from './findChatByRoomId';
import { noteToSelfTitle } from './noteToSelf';

/** What a chat is called, of what the page knows of its room or person. */
export function nameOfChat(chat: Chat, team: Team | undefined, person: Person | undefined): string {
  if (chat.isNoteToSelf) return noteToSelfTitle(person?.name);
  const name = decodeBasicEntities((chat.isGroupChat ? team?.name : person?.name) || chat.name);
  return (name && isChannelChat(chat) ? `#${name}` : name) || translator.__('chat');
}

/** The same for a chat of the list; empty for none. */
export function chatDisplayName({ teamData, peopleData }: RootState, chat: Chat | undefined): string {
  if (!chat) return '';
  return nameOfChat(chat, teamData.teamById.get(chat.teamId), peopleData.peopleById.get(chat.userId));
}

/** The name of a room that the list has; what the server calls it otherwise. */
export const useRoomName = (roomId: number | null, fallback = ''): string =>
  useSelector((state: RootState) => chatDisplayName(state, findChatByRoomId(state, roomId))) || fallback;
