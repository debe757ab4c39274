/*
 * Keeps the loaded unread messages of each chat, and works out from the chats table which
 * conversations have any. A load begins with `groupLoadStarted` and ends with `groupLoaded` or
 * `groupLoadFailed`. `readFor` ties the result to its request, so a late result can't overwrite a
 * group that now waits for another count. The selector keeps its last result in a module variable
 * outside the store and brings it up to date from the changed chats.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { mentionTagsToText } from '../../../foundation/messageText/mentionMarkup';
import type { RootState } from '../../../foundation/store/store';
import { Table } from '../../../foundation/store/Table';
import type { Chat, UnreadRow } from '../../../server/chatAdapters/records';
import { messageEditedInViews, messageGoneFromViews } from '../shared/messageInViews';

/** A conversation in the view of unread messages, with its newest unread messages. */
interface UnreadsGroup {
  status: 'loading' | 'ready' | 'failed';
  /** Oldest first. */
  rows: UnreadRow[];
  /**
   * The chat's unread count when the messages were requested. If the chat now has another count, the messages are
   * loaded again.
   */
  readFor: number;
  error: string | null;
  firstUnreadId?: number;
}

interface OfChat {
  chatId: string;
  readFor: number;
}

const slice = createSlice({
  name: 'unreadsView',
  initialState: { groups: {} as Record<string, UnreadsGroup> },
  reducers: {
    groupLoadStarted({ groups }, { payload: { chatId, readFor } }: PayloadAction<OfChat>) {
      // The old rows stay while new ones load, so a reload doesn't empty the group. The first
      // unread id is dropped until the load succeeds.
      groups[chatId] = { status: 'loading', rows: groups[chatId]?.rows ?? [], readFor, error: null };
    },
    groupLoaded({ groups }, { payload }: PayloadAction<OfChat & { rows: UnreadRow[]; firstUnreadId?: number | null }>) {
      const { chatId, readFor, rows, firstUnreadId } = payload;
      // With 3 in the payload and -1 or 4 in the group, the result is outdated and is ignored. If
      // the group doesn't exist, the result is accepted and creates it.
      if ((groups[chatId]?.readFor ?? readFor) !== readFor) return;
      const group: UnreadsGroup = { status: 'ready', rows, readFor, error: null };
      groups[chatId] = firstUnreadId == null ? group : { ...group, firstUnreadId };
    },
    groupLoadFailed({ groups }, { payload }: PayloadAction<OfChat & { error: string | null }>) {
      const group = groups[payload.chatId];
      // Unlike a success, a failure never creates a group, so a chat forgotten in the meantime
      // stays forgotten. Rows loaded earlier are kept.
      if (group?.readFor === payload.readFor) Object.assign(group, { status: 'failed', error: payload.error });
    },
    groupForgotten({ groups }, { payload }: PayloadAction<string>) {
      delete groups[payload];
    },
    groupsForgotten(state) {
      state.groups = {};
    },
    /**
     * Called when the messages of a chat have changed. They are loaded again, even if the number of unread ones is
     * still the same.
     */
    groupStale({ groups }, { payload }: PayloadAction<string>) {
      const group = groups[payload];
      if (group) group.readFor = -1;
    },
    groupsStale({ groups }) {
      // Listed conversations have a count above 0, so -1 never matches and the next refresh loads
      // each of them again.
      for (const group of Object.values(groups)) group.readFor = -1;
    },
  },
  extraReducers: (builder) =>
    builder
      .addCase(messageEditedInViews, ({ groups }, { payload: { serverId, body } }) => {
        for (const { rows } of Object.values(groups)) {
          const row = rows.find(({ messageId }) => messageId === serverId);
          if (row) row.text = mentionTagsToText(body).trim();
        }
      })
      .addCase(messageGoneFromViews, ({ groups }, { payload: serverId }) => {
        for (const group of Object.values(groups)) {
          group.rows = group.rows.filter(({ messageId }) => messageId !== serverId);
        }
      }),
});

export const unreadsViewReducer = slice.reducer;
export const unreadsViewActions = slice.actions;

export interface UnreadConversation {
  chatId: string;
  roomId: number;
  unreadCount: number;
  lastAt: number;
}

function toUnreadConversation({ id, teamId, unreadCount, lastMsgCreatedAt }: Chat): UnreadConversation | undefined {
  const conversation = {
    chatId: id,
    roomId: Number(teamId),
    unreadCount: Number(unreadCount) || 0,
    lastAt: Number(lastMsgCreatedAt) || 0,
  };
  // Also leaves out chats whose team id isn't a positive number. An unreadable count has become 0
  // by now, so it counts as read.
  const { roomId } = conversation;
  return Number.isFinite(roomId) && roomId > 0 && conversation.unreadCount > 0 ? conversation : undefined;
}

/**
 * The table seen by the last call and what was derived from it. The three must be replaced
 * together, because the next call checks only the keys that changed since `byId`.
 */
let listed = {
  byId: Table.empty<Chat>(),
  byChat: new Map<string, UnreadConversation>(),
  inOrder: [] as UnreadConversation[],
};

/**
 * Returns the chats with unread messages, latest first. There can be thousands of chats, so only those that have
 * changed since the last call are checked.
 */
export function selectUnreadConversations({ chats: { byId } }: RootState): readonly UnreadConversation[] {
  if (byId === listed.byId) return listed.inOrder;
  const byChat = new Map(listed.byChat);
  let isChanged = false;
  for (const id of byId.keysChangedSince(listed.byId)) {
    const chat = byId.get(id);
    const known = byChat.get(id);
    const current = chat && toUnreadConversation(chat);
    // Also skips chats that were read before and still are, since both sides are undefined. When a
    // count drops from 2 to 0, `current` is undefined and the chat is removed.
    if (known?.unreadCount === current?.unreadCount && known?.lastAt === current?.lastAt) continue;
    isChanged = true;
    if (current) byChat.set(id, current);
    else byChat.delete(id);
  }
  // Returns the same array if nothing relevant changed, so hooks that depend on it don't run
  // again.
  const inOrder = isChanged ? [...byChat.values()].sort((one, other) => other.lastAt - one.lastAt) : listed.inOrder;
  listed = { byId, byChat, inOrder };
  return inOrder;
}
