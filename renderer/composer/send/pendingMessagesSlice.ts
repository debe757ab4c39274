/*
 * Holds a copy of each chat message while it is under way. Tracking a send adds or refreshes its
 * copy, and a failure or any action that ends its UUID drops it again. The same failure action
 * makes the failed messages slice add its entry, so the message moves from one list to the other
 * in one step.
 */
import { type Action, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { Message } from '../../server/chatAdapters/records';
import { endedUuids } from './endedUuids';
import { sendBarActionTypes as types } from './sendBarActionTypes';
import type { PendingSend } from './sendBarSlice';

/**
 * Messages that are being sent, keyed by chat ID. They are stored separately, because reloading the history would
 * otherwise remove them from the chat.
 */
type PendingMessages = Record<string, Message[]>;

type Tracked = Action<typeof types.TARNIS_TRACK_PENDING_SEND> & PendingSend;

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
    builder
      .addCase(types.TARNIS_TRACK_PENDING_SEND, (chats, { chatId, copy, args }: Tracked) => {
        // Thread replies are left out, so they don't show up among the messages of the chat.
        if (!chatId || args.threadRootId) return;
        const copies = chats[chatId] ?? [];
        const isKnown = copies.some(({ id }) => id === copy.id);
        // A send can be tracked again, for example by inItsRoom once its room is known. The new
        // copy then takes the place of the old one, so the order stays and nothing is listed
        // twice.
        chats[chatId] = isKnown ? copies.map((each) => (each.id === copy.id ? copy : each)) : [...copies, copy];
      })
      .addDefaultCase((chats, action) => {
        const waiting = Object.entries(chats).filter(([, copies]) => copies.length > 0);
        if (waiting.length === 0) return;
        const isFailed = action.type === types.TARNIS_MARK_SEND_FAILED;
        // endedUuids doesn't count a failure as an end, so the UUID is read from the action
        // itself.
        const uuids = isFailed ? [(action as unknown as PendingSend).clientUuid] : endedUuids(action);
        if (uuids.length === 0) return;
        for (const [chatId, copies] of waiting) {
          // A copy without a UUID can't be matched and stays until it is removed by ID or its list
          // is emptied.
          chats[chatId] = copies.filter(({ clientUuid }) => !clientUuid || !uuids.includes(clientUuid));
        }
      }),
});

export const pendingMessagesReducer = slice.reducer;
export const { initPendingMessages, appendPendingMessage, removeAllPendingMessages, removePendingMessage } =
  slice.actions;
