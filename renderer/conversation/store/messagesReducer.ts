/*
 * Keeps the loaded messages, an index to find them by room and server ID, and marks for deleted
 * messages. `messagesReducer` picks the handler for an action's type, and the handlers build the
 * next state from small functions that each return a new state. Changes to messages go through
 * `withMessage`, so that the table and the index stay in step. Deleting a message leaves a mark,
 * unloading it doesn't, and adding it again removes the mark.
 */
import type { Reducer } from '@reduxjs/toolkit';
import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import { Table } from '../../foundation/store/Table';
import { moveInIndex, type TableIndex } from '../../foundation/store/TableIndex';
import type { Message } from '../../server/chatAdapters/records';
import { wholeNumberOrNull } from '../../server/chatAdapters/valueRules';
import type { MessageActionOf, MessageActionType } from './messagePanelActionTypes';

interface MessagesState {
  byId: Table<Message>;
  /** Index to find a message by its room and server ID. Contains the message's key in `byId`. */
  keysByAddress: TableIndex;
  /** Deleted messages, keyed by room and server ID, so that a late response can't bring them back. */
  deleted: Table<true>;
}

/**
 * Demands a handler for each action type, so a type added to `Payloads` doesn't compile until it
 * is handled here.
 */
type Handlers = {
  [Type in MessageActionType]: (state: MessagesState, action: MessageActionOf<Type>) => MessagesState;
};

/** Adds, changes or removes one message in `byId`, and updates `keysByAddress`. Use this function for every change. */
function withMessage(state: MessagesState, key: string, message: Message | undefined): MessagesState {
  const { byId, keysByAddress } = state;
  return {
    ...state,
    byId: message ? byId.with(key, message) : byId.without(key),
    keysByAddress: moveInIndex(keysByAddress, key, messageAddress(byId.get(key)), messageAddress(message)),
  };
}

const withoutMessage = (state: MessagesState, key: string) => withMessage(state, key, undefined);

/**
 * Without an address there is nothing to mark, so the state stays as it is.
 */
function withDeleted(state: MessagesState, address: string | null): MessagesState {
  return address === null ? state : { ...state, deleted: state.deleted.with(address, true) };
}

/**
 * The address is read from the old `state`, because the message is already gone from the state
 * that `withoutMessage` returns.
 */
const deleteOne = (state: MessagesState, key: string) =>
  withDeleted(withoutMessage(state, key), messageAddress(state.byId.get(key)));

/** Adds a message and removes it from `deleted`, because the server may have rejected the user's deletion. */
function addOne(state: MessagesState, message: Message): MessagesState {
  const address = messageAddress(message);
  const added = withMessage(state, message.id, message);
  return address !== null && state.deleted.has(address) ? { ...added, deleted: state.deleted.without(address) } : added;
}

const handlers: Handlers = {
  ADD_MESSAGE: (state, { message }) => addOne(state, message),
  // Each message is stored under its own `id`. The keys of the given record aren't used.
  MESSAGE_PANEL_ADD_MESSAGES: (state, { messages }) => Object.values(messages).reduce(addOne, state),
  MESSAGE_PANEL_DELETE_MESSAGE: (state, { messageId }) => deleteOne(state, messageId),
  MESSAGE_PANEL_MESSAGE_GONE: (state, { roomId, serverId }) =>
    withDeleted(state, messageAddress({ teamId: roomId, serverId })),
  MESSAGE_PANEL_DELETE_MESSAGES: (state, { messageIds }) => messageIds.reduce(withoutMessage, state),
  MESSAGE_PANEL_REPLACE_MESSAGE_ID: (state, { oldMessageId, newMessageId, newCreatedAt }) => {
    const message = state.byId.get(oldMessageId);
    if (!message) return state;
    const createdAt = newCreatedAt ? wholeNumberOrNull(newCreatedAt) : message.createdAt;
    // The old key is removed first, so the message survives even if both keys are equal.
    return withMessage(withoutMessage(state, oldMessageId), newMessageId, { ...message, id: newMessageId, createdAt });
  },
  // Fields that the change doesn't contain keep their stored values. The message must be loaded,
  // which `overwriteMessage` checks before it dispatches this.
  UPDATE_MESSAGE: (state, { message }) =>
    withMessage(state, message.id, { ...(state.byId.get(message.id) as Message), ...message }),
};

const initialState = (): MessagesState => ({
  byId: Table.empty(),
  keysByAddress: Table.empty(),
  deleted: Table.empty(),
});

export const messagesReducer: Reducer<MessagesState> = (state = initialState(), action) => {
  // Actions for other reducers end here. `Object.hasOwn` also ignores inherited names such as
  // `toString`.
  if (!Object.hasOwn(handlers, action.type)) return state;
  const handle = handlers[action.type as MessageActionType] as (of: MessagesState, by: unknown) => MessagesState;
  const changed = handle(state, action);
  // `withMessage` creates a new object even if nothing has changed. Returning the old one spares
  // subscribers a needless update. `keysByAddress` needs no check, because it only changes
  // together with `byId`.
  return changed.byId === state.byId && changed.deleted === state.deleted ? state : changed;
};
