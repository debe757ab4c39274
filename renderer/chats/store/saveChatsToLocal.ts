import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import type { Chat, Person } from '../../server/chatAdapters/records';
import { stripTransientChatFields } from './chatsSnapshot';

/** Shown as read until the server says otherwise. */
const asRead = (chat: Chat): Chat => ({
  ...chat,
  isDirty: true,
  unreadCount: 0,
  isUnread: false,
  isFullAckReceived: true,
});

/** Keeps what the next start shows before the server answers: the listed chats, with their people. */
export const saveChatsToLocal = (): AppThunk => (_dispatch, getState) => {
  try {
    const { chats, peopleData, auth } = getState();
    if (!auth.isLoggedIn) return;
    const { byId, pinnedChatIds, openChatIds } = chats;
    const kept = [...pinnedChatIds, ...openChatIds].flatMap((id) => byId.get(id) ?? []).map(asRead);
    const ids = [...kept.map(({ userId }) => userId), ...peopleData.peopleIds, Number(auth.currentUserId)];
    const people = ids.flatMap((id): Person | never[] => peopleData.peopleById.get(id) ?? []);
    const byKey = <Row extends { id: string | number }>(rows: Row[]) =>
      Object.fromEntries(rows.map((row) => [row.id, row]));
    const snapshot = {
      chatsById: stripTransientChatFields(byKey(kept)),
      pinnedChatIds,
      openChatIds,
      peopleById: byKey(people),
    };
    for (const [key, value] of Object.entries(snapshot)) localStorage.setItem(key, JSON.stringify(value));
  } catch (error) {
    log.error('[commonactions saveChatsToLocal] ', (error as Error)?.message);
  }
};
