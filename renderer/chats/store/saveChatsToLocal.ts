import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { PEOPLE_PAGE } from '../../people/peopleDataSlice';
import type { Chat } from '../../server/chatAdapters/records';
import { shorten, stripTransientChatFields } from './chatsSnapshot';

/** Maximum number of saved chats. Local storage is small, and must have space for the session too. */
const MOST_KEPT = 300;

/**
 * Returns the copy of a chat that is saved for the next start, without its messages and draft, which are saved
 * elsewhere. The chat counts as read until the server reports unread messages.
 */
const toSavedChat = (chat: Chat): Chat => ({
  ...chat,
  isDirty: true,
  unreadCount: 0,
  isUnread: false,
  isFullAckReceived: true,
  messageIds: [],
  messageBody: '',
  writtenPreview: null,
  multimediaMessageBody: [],
  replyMessageBody: null,
  highlightMessageId: null,
});

/**
 * Saves the first chats of the list, with the names and photos of their rooms and users. The next start shows them
 * until the server responds.
 */
export const saveChatsToLocal = (): AppThunk => (_dispatch, getState) => {
  try {
    const { chats, peopleData, teamData, auth } = getState();
    if (!auth.isLoggedIn) return;
    const { byId, pinnedChatIds, openChatIds } = chats;
    const listed = [...pinnedChatIds, ...openChatIds].flatMap((id) => byId.get(id) ?? []);
    const kept = listed.slice(0, MOST_KEPT).map(toSavedChat);
    const directory = peopleData.peopleIds.slice(0, PEOPLE_PAGE);
    const people = [...kept.map(({ userId }) => userId), ...directory, Number(auth.currentUserId)];
    const byKey = <Row extends { id: string | number }>(rows: Row[]) =>
      Object.fromEntries(rows.map((row) => [row.id, row]));
    const teams = [...kept.flatMap(({ isGroupChat, teamId }) => (isGroupChat && teamId) || []), ...teamData.teamIds];
    const snapshot = {
      chatsById: shorten(stripTransientChatFields(byKey(kept))),
      pinnedChatIds,
      openChatIds,
      peopleById: byKey(people.flatMap((id) => peopleData.peopleById.get(id) ?? [])),
      teamById: byKey(teams.flatMap((id) => teamData.teamById.get(id) ?? [])),
    };
    for (const [key, value] of Object.entries(snapshot)) localStorage.setItem(key, JSON.stringify(value));
  } catch (error) {
    log.error('[commonactions saveChatsToLocal] ', (error as Error)?.message);
  }
};
