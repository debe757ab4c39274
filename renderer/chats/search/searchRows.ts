import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { isDefaultPhoto } from '../../foundation/utils/isDefaultPhoto';
import type { ShownPerson } from '../../people/rows/UserRow';
import type { ChatSearchResultPayload } from '../../server/apiSchemas/messages';
import type { UserSearchResultPayload } from '../../server/apiSchemas/rooms';
import { photoUrl } from '../../server/chatAdapters/photoUrl';
import type { Chat } from '../../server/chatAdapters/records';
import { textOrEmpty } from '../../server/chatAdapters/valueRules';
import { chatDisplayName } from '../store/chatDisplayName';
import { findChatByRoomId } from '../store/findChatByRoomId';
import { isNoteToSelfEnabled } from '../store/noteToSelf';
import type { MessageSearchRow } from './MessageSearchResults';
import { searchHitDate } from './searchHitDate';
import { hitConversationLabel, hitSnippetSegments, snippetSegments } from './searchHits';

/** Maximum number of further matching messages in the search result for a thread or conversation. */
const MOST_MATCHING_LINES = 2;

/** Returns the conversations that the server has found, in the server's order. */
export function conversationEntries({ chats, teamData }: RootState): Chat[] {
  const found = chats.chatSearchResultsIds.flatMap((id) => chats.chatSearchResultsObjs[id] ?? []);
  return found.filter(({ isGroupChat, teamId }) => !isGroupChat || teamData.teamById.has(teamId));
}

/** Returns the found people, except for those whose direct chat is already shown. */
export function peopleRows(
  state: RootState,
  hits: readonly UserSearchResultPayload[],
  partnerIds: ReadonlySet<number | null>,
): ShownPerson[] {
  const ownId = Number(state.auth.currentUserId);
  return hits.flatMap(({ id: told, name, text, avatar_url: avatar, avatar_updated_at: drawnAt, email }) => {
    const id = Number(told);
    const isOneself = id === ownId;
    if (!Number.isFinite(id) || partnerIds.has(id) || (isOneself && !isNoteToSelfEnabled(state))) return [];
    const photo = photoUrl(avatar, drawnAt);
    return {
      id,
      name: textOrEmpty(name) || textOrEmpty(text),
      photo,
      hasDefaultImage: !photo || isDefaultPhoto(photo),
      lookaheadValue: isOneself ? translator.__('chat_message_yourself') : textOrEmpty(email),
    };
  });
}

const isNumbered = ({ id, room_id: roomId }: ChatSearchResultPayload) =>
  Number.isFinite(Number(id)) && roomId != null && Number.isFinite(Number(roomId));

export const hitAuthors = (hits: readonly ChatSearchResultPayload[]) =>
  hits.flatMap(({ user_id: author, matching_messages: lines }) => [
    author,
    ...(lines ?? []).map((line) => line.user_id),
  ]);

/**
 * Returns the chat names and people that the search results show. When one of these changes, the rows are created
 * again.
 */
export const hitRecords = (state: RootState, hits: readonly ChatSearchResultPayload[]) => [
  ...hits.map(({ room_id: roomId }) => chatDisplayName(state, findChatByRoomId(state, roomId))),
  ...hitAuthors(hits).map((id) => state.peopleData.peopleById.get(id)),
];

/**
 * Creates the rows of the found messages. In a search of a single room, the rows show the authors' photos, because the
 * room's photo would be the same in each row.
 */
export function messageRows(
  state: RootState,
  hits: readonly ChatSearchResultPayload[],
  isOneRoom: boolean,
): MessageSearchRow[] {
  const nameOf = (id: number | string | null | undefined) => state.peopleData.peopleById.get(id)?.name ?? '';
  return hits.filter(isNumbered).map((hit) => {
    const { id, kind, room_id: roomId, thread_root_id: rootId, user_id: authorId } = hit;
    const chat = findChatByRoomId(state, roomId);
    const author = state.peopleData.peopleById.get(authorId);
    const roomName = chatDisplayName(state, chat) || textOrEmpty(hit.room_name);
    const matchingLines = (hit.matching_messages ?? [])
      .filter((line) => String(line.id) !== String(id))
      .slice(0, MOST_MATCHING_LINES);
    const threadRootId = kind === 'thread' && rootId ? Number(rootId) : null;
    return {
      key: [kind ?? 'message', roomId, id].join('-'),
      chatId: isOneRoom ? null : (chat?.id ?? null),
      avatar: { name: author?.name || roomName, photo: author?.photo, hasDefaultImage: author?.hasDefaultImage },
      senderName: nameOf(authorId),
      roomName: isOneRoom ? '' : roomName,
      relativeDate: searchHitDate(hit.created_at),
      conversationLabel: hitConversationLabel(hit),
      notJoined: hit.joined === false && !chat,
      snippetSegments: hitSnippetSegments(hit),
      matchingLines: matchingLines.map((line) => ({
        key: [roomId, id, line.id].join('-'),
        senderName: nameOf(line.user_id),
        snippetSegments: snippetSegments(line.snippet_html ?? ''),
      })),
      roomId: Number(roomId),
      // A found thread opens at its first matching reply.
      messageId: Number((threadRootId && matchingLines[0]?.id) || id),
      threadRootId,
    };
  });
}
