import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { Message } from '../../server/chatAdapters/records';
import { confirmedUuids } from './confirmedUuids';

/** By chat, the copies of messages on their way, which a reading of the history must not lose. */
type PendingMessages = Record<string, Message[]>;

const slice = createSlice({
  name: 'pendingMessages',
  initialState: {} as PendingMessages,
  reducers: {
    initPendingMessages: (chats, { payload: chatId }: PayloadAction<string>) => {
      chats[chatId] = [];
    },
    appendPendingMessage: (chats, { payload }: PayloadAction<{ chatId: string; msg: Message }>) => {
      chats[payload.chatId] = [...(chats[payload.chatId] ?? []), payload.msg];
    },
    removeAllPendingMessages: (chats, { payload: chatId }: PayloadAction<string>) => {
      chats[chatId] = [];
    },
    removePendingMessage: (chats, { payload }: PayloadAction<{ chatId: string; msgId: string }>) => {
      const copies = chats[payload.chatId];
      if (copies) chats[payload.chatId] = copies.filter(({ id }) => id !== payload.msgId);
    },
  },
  extraReducers: (builder) =>
    // A copy that stayed would join the chat once more with its history.
    builder.addDefaultCase((chats, action) => {
      const waiting = Object.entries(chats).filter(([, copies]) => copies.length > 0);
      const uuids = waiting.length > 0 ? confirmedUuids(action) : [];
      if (uuids.length === 0) return;
      for (const [chatId, copies] of waiting) {
        chats[chatId] = copies.filter(({ clientUuid }) => !clientUuid || !uuids.includes(clientUuid));
      }
    }),
});

export const pendingMessagesReducer = slice.reducer;
export const { initPendingMessages, appendPendingMessage, removeAllPendingMessages, removePendingMessage } =
  slice.actions;
