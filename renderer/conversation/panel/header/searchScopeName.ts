/*
 * Picks the name that the search shows for a chat: own notes first, then the team's or person's
 * name, then the chat's own.
 */
import { noteToSelfTitle } from '../../../chats/store/noteToSelf';
import { decodeBasicEntities } from '../../../foundation/messageText/htmlEntities';
import { translator } from '../../../foundation/text/translator';
import type { Team } from '../../../people/teams/teamDataSlice';
import type { Chat, Person } from '../../../server/chatAdapters/records';
import { isChannelChat } from '../../../server/chatAdapters/roomTests';

/** What the search says it looks through. */
export function searchScopeName(chat: Chat, team: Team | undefined, person: Person | undefined): string {
  if (chat.isNoteToSelf) return noteToSelfTitle(person?.name);
  const name = decodeBasicEntities((chat.isGroupChat ? team?.name : person?.name) || chat.name);
  // `general` in a channel becomes `#general`. An empty name gets no `#`, so it still falls back
  // to the general word.
  return (name && isChannelChat(chat) ? `#${name}` : name) || translator.__('chat');
}
