import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { Message } from '../../server/chatAdapters/records';
import { confirmedUuids } from './confirmedUuids';
import type { SendArguments } from './SendArguments';

/** A message that the server didn't take, with all that is needed to send it again. */
export interface FailedMessage {
  msgObj: Message;
  funcArgs: SendArguments & { retryClientUuid: string; retryOptimisticId: string };
}

const slice = createSlice({
  name: 'failedMessages',
  initialState: { failedMessagesChats: {} as Record<string, FailedMessage[]>, isResendingMsgs: false },
  reducers: {
    initFailedMessages: ({ failedMessagesChats: chats }, { payload: chatId }: PayloadAction<string>) => {
      chats[chatId] = [];
    },
    appendFailedMessage: (state, { payload }: PayloadAction<{ chatId: string; msg: FailedMessage }>) => {
      // The files that the person picked are the person's, not the store's: the type of a draft can't hold them.
      const chats = state.failedMessagesChats as Record<string, FailedMessage[]>;
      chats[payload.chatId] = [...(chats[payload.chatId] ?? []), payload.msg];
    },
    removeAllFailedMessages: ({ failedMessagesChats: chats }, { payload: chatId }: PayloadAction<string>) => {
      chats[chatId] = [];
    },
    removeFailedMessage: (
      { failedMessagesChats: chats },
      { payload }: PayloadAction<{ chatId: string; msgId: string }>,
    ) => {
      const entries = chats[payload.chatId];
      if (entries) chats[payload.chatId] = entries.filter(({ msgObj }) => msgObj.id !== payload.msgId);
    },
    setIsResendingMsgs: (state, { payload }: PayloadAction<boolean>) => {
      state.isResendingMsgs = payload;
    },
  },
  extraReducers: (builder) =>
    // The answer was lost, not the message.
    builder.addDefaultCase(({ failedMessagesChats: chats }, action) => {
      const filled = Object.entries(chats).filter(([, entries]) => entries.length > 0);
      const uuids = filled.length > 0 ? confirmedUuids(action) : [];
      if (uuids.length === 0) return;
      for (const [chatId, entries] of filled) {
        chats[chatId] = entries.filter(({ funcArgs }) => !uuids.includes(funcArgs.retryClientUuid));
      }
    }),
});

export const failedMessagesReducer = slice.reducer;
export const {
  initFailedMessages,
  appendFailedMessage,
  removeAllFailedMessages,
  removeFailedMessage,
  setIsResendingMsgs,
} = slice.actions;
