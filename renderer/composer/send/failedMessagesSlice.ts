/*
 * Keeps, for each chat, the messages whose sending failed, together with the arguments for another
 * attempt. An entry is added when a send is marked as failed, or directly through the append
 * action. It leaves when it is removed by ID, when its chat's list is emptied, or when another
 * action shows through endedUuids that its UUID is no longer pending.
 */
import { type Action, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { Message } from '../../server/chatAdapters/records';
import { endedUuids } from './endedUuids';
import type { SendArguments } from './SendArguments';
import { sendBarActionTypes as types } from './sendBarActionTypes';
import type { PendingSend } from './sendBarSlice';

/** A message that failed to send, with everything needed to send it again. */
export interface FailedMessage {
  msgObj: Message;
  /**
   * The retry keeps the UUID of the first attempt, and the reducer below finds the entry by it
   * once the message turns out to have arrived.
   */
  funcArgs: SendArguments & { retryClientUuid: string; retryOptimisticId: string };
}

interface Failed extends Action<typeof types.TARNIS_MARK_SEND_FAILED> {
  send: PendingSend;
}

/**
 * The attachments of the copy are emptied, but the files themselves stay available in funcArgs.
 */
const toFailedMessage = ({ clientUuid, optimisticId, args, copy }: PendingSend): FailedMessage => ({
  msgObj: { ...copy, attachment: {}, attachments: [], isSendFailed: true, messageStatus: 'failed' },
  funcArgs: { ...args, retryClientUuid: clientUuid, retryOptimisticId: optimisticId },
});

/**
 * `chats` is only typed as `object`, because Immer's draft type doesn't accept read-only arrays such as `attachments`.
 */
function append(chats: object, chatId: string, message: FailedMessage): void {
  const lists = chats as Record<string, FailedMessage[]>;
  lists[chatId] = [...(lists[chatId] ?? []), message];
}

/** Messages that failed to send, keyed by chat ID. */
const slice = createSlice({
  name: 'failedMessages',
  initialState: { failedMessagesChats: {} as Record<string, FailedMessage[]>, isResendingMsgs: false },
  reducers: {
    // Also empties a list that already has entries, just as removeAllFailedMessages does.
    initFailedMessages: ({ failedMessagesChats: chats }, { payload: chatId }: PayloadAction<string>) => {
      chats[chatId] = [];
    },
    appendFailedMessage: (state, { payload }: PayloadAction<{ chatId: string; msg: FailedMessage }>) =>
      append(state.failedMessagesChats, payload.chatId, payload.msg),
    removeAllFailedMessages: ({ failedMessagesChats: chats }, { payload: chatId }: PayloadAction<string>) => {
      chats[chatId] = [];
    },
    removeFailedMessage: (
      { failedMessagesChats: chats },
      { payload }: PayloadAction<{ chatId: string; msgId: string }>,
    ) => {
      const entries = chats[payload.chatId];
      // A chat without a list stays without one.
      if (entries) chats[payload.chatId] = entries.filter(({ msgObj }) => msgObj.id !== payload.msgId);
    },
    setIsResendingMsgs: (state, { payload }: PayloadAction<boolean>) => {
      state.isResendingMsgs = payload;
    },
  },
  extraReducers: (builder) =>
    builder
      .addCase(types.TARNIS_MARK_SEND_FAILED, (state, { send }: Failed) => {
        if (send.chatId) append(state.failedMessagesChats, send.chatId, toFailedMessage(send));
      })
      .addDefaultCase(({ failedMessagesChats: chats }, action) => {
        // The default case sees every action that has no case of its own, so it looks for UUIDs
        // only if some chat has a failed message.
        const filled = Object.entries(chats).filter(([, entries]) => entries.length > 0);
        const uuids = filled.length > 0 ? endedUuids(action) : [];
        if (uuids.length === 0) return;
        for (const [chatId, entries] of filled) {
          // With entries for the UUIDs a and b, an action that ends a leaves only b. All chats are
          // searched, because endedUuids doesn't tell which chat a UUID belongs to.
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
