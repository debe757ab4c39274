import { useSelector } from 'react-redux';
import { searchScopeName } from '../../../conversation/panel/header/searchScopeName';
import type { RootState } from '../../../foundation/store/store';
import type { Chat } from '../../../server/chatAdapters/records';
import { findChatByRoomId } from '../../store/findChatByRoomId';

/** What a chat is called, as above its conversation; empty for none. */
export function chatDisplayName({ teamData, peopleData }: RootState, chat: Chat | undefined): string {
  if (!chat) return '';
  return searchScopeName(chat, teamData.teamById.get(chat.teamId), peopleData.peopleById.get(chat.userId));
}

/** The name of a room that the list has; what the server calls it otherwise. */
export const useRoomName = (roomId: number | null, fallback = ''): string =>
  useSelector((state: RootState) => chatDisplayName(state, findChatByRoomId(state, roomId))) || fallback;
