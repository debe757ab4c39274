/*
 * Computes the messages of a kept chat after a change, by looking up the change's type in the
 * `changes` table. `readKeptChat` folds the stored changes over the chat's record with it, so
 * their order matters: after an ID is replaced, only the new one matches.
 */
import { historyMessageTypes as types } from './historyMessageTypes';
import type { CachedMessage } from './messengerDb';

type Messages = CachedMessage[];

/** As the page posts it. */
export interface KeptChange {
  type: string;
  payload: unknown;
}

const changeOne = (messages: Messages, messageId: string, change: (message: CachedMessage) => CachedMessage) =>
  messages.map((message) => (message.id === messageId ? change(message) : message));

// biome-ignore lint/suspicious/noExplicitAny: each change brings the payload of its own type
const changes: Record<string, (messages: Messages, payload: any) => Messages> = {
  // Puts added messages at the end, whatever else the payload holds.
  [types.HISTORY_SET_CACHEDATA]: (messages, { messages: added }: { messages: Messages }) => [...messages, ...added],

  [types.HISTORY_SET_DELETECACHEDATA]: (
    messages,
    { deletedMessageIds, deletedServerId }: { deletedMessageIds: string[]; deletedServerId?: number },
  ) => {
    // `deletedServerId` counts only when it is given. Otherwise, messages without a `serverId`
    // would equal undefined and go too.
    const isDeleted = ({ id, serverId }: CachedMessage) =>
      deletedMessageIds.includes(id) || (deletedServerId !== undefined && serverId === deletedServerId);
    return messages.filter((message) => !isDeleted(message));
  },

  [types.HISTORY_SET_UPDATEMESSAGEID]: (messages, change: { oldMessageId: string; newMessageId: string }) =>
    changeOne(messages, change.oldMessageId, (message) => ({ ...message, id: change.newMessageId })),

  [types.HISTORY_SET_UPDATEMESSAGE]: (messages, change: { messageID: string; message: Partial<CachedMessage> }) =>
    changeOne(messages, change.messageID, (message) => ({ ...message, ...change.message })),
};

/**
 * Tells whether `changeKeptMessages` has a function for this type; other types leave the messages
 * as they are.
 */
export const isKeptChange = (type: string): boolean => Object.hasOwn(changes, type);

/** The messages that are kept of a chat, after a change. */
export const changeKeptMessages = (messages: Messages, { type, payload }: KeptChange): Messages =>
  changes[type]?.(messages, payload) ?? messages;
