/*
 * Computes a chat's cached messages after a change. `changeCachedMessages` looks up the change's
 * type in the `changes` table and passes the payload to the function found there, which returns a
 * new array. `loadCachedChat` replays stored changes through it one by one, so each sees the
 * result of the one before.
 */
import { withoutReaction, withReaction } from '../messageText/reactionChanges';
import { historyMessageTypes as types } from './historyMessageTypes';
import type { CachedMessage } from './messengerDb';

type Messages = CachedMessage[];

/** A change to cached messages, as the page posts it to the worker. */
export interface CacheChange {
  type: string;
  payload: unknown;
}

/**
 * An ID that isn't in the list changes nothing, so a change to an uncached message has no effect.
 */
const changeOne = (messages: Messages, messageId: string, change: (message: CachedMessage) => CachedMessage) =>
  messages.map((message) => (message.id === messageId ? change(message) : message));

interface ReactionChange {
  messageID: string;
  reaction: string;
  userId: string | number;
  reactionsConfig?: Array<{ key: string }>;
  reactionLimitPerUser?: unknown;
}

const updateMessageAddReaction = (messages: Messages, change: ReactionChange) =>
  changeOne(messages, change.messageID, (message) => {
    const { reactions } = message;
    if (!reactions) return message;
    const { reaction: key, reactionsConfig = [], reactionLimitPerUser } = change;
    const places = [reactions, reactionsConfig].map((list) => list.findIndex((each) => each.key === key));
    // Prefers the reaction's place on the message, then its place in the config, then the end.
    // With two reactions on the message and the key fourth in the config only, `places` is [-1, 3]
    // and the index 3; if the config lacks it too, the index is 2.
    const index = places.find((place) => place >= 0) ?? reactions.length;
    const added = { key, person: Number(change.userId), index, isOnlyOne: Boolean(reactionLimitPerUser) };
    return { ...message, reactions: withReaction(reactions, added).filter(({ user_ids }) => user_ids.length > 0) };
  });

const updateMessageDeleteReaction = (messages: Messages, { messageID, reaction, userId }: ReactionChange) =>
  changeOne(messages, messageID, (message) => ({
    ...message,
    reactions: message.reactions && withoutReaction(message.reactions, reaction, Number(userId)),
  }));

// biome-ignore lint/suspicious/noExplicitAny: each change brings the payload of its own type
const changes: Record<string, (messages: Messages, payload: any) => Messages> = {
  [types.HISTORY_SET_CACHEDATA]: (
    messages,
    { messages: added, downside }: { messages: Messages; downside?: boolean },
  ) => (downside ? [...messages, ...added] : [...added, ...messages]),

  [types.HISTORY_SET_DELETECACHEDATA]: (
    messages,
    { deletedMessageIds, deletedServerId }: { deletedMessageIds: string[]; deletedServerId?: number },
  ) => {
    // Without the check for undefined, a change that brings only message IDs would also delete
    // each message that has no `serverId`.
    const isDeleted = ({ id, serverId }: CachedMessage) =>
      deletedMessageIds.includes(id) || (deletedServerId !== undefined && serverId === deletedServerId);
    return messages.filter((message) => !isDeleted(message));
  },

  // Changes that follow must use the new ID, because the old one no longer matches.
  [types.HISTORY_SET_UPDATEMESSAGEID]: (messages, change: { oldMessageId: string; newMessageId: string }) =>
    changeOne(messages, change.oldMessageId, (message) => ({ ...message, id: change.newMessageId })),

  [types.HISTORY_SET_UPDATEMESSAGE]: (messages, change: { messageID: string; message: Partial<CachedMessage> }) =>
    changeOne(messages, change.messageID, (message) => ({ ...message, ...change.message })),

  [types.HISTORY_SET_UPDATEMESSAGEADDREACTION]: updateMessageAddReaction,
  [types.HISTORY_SET_UPDATEMESSAGEDELETEREACTION]: updateMessageDeleteReaction,
};

/**
 * `Object.hasOwn` keeps inherited names such as `toString` from counting as change types.
 */
export const isCacheChange = (type: string): boolean => Object.hasOwn(changes, type);

export const changeCachedMessages = (messages: Messages, { type, payload }: CacheChange): Messages =>
  changes[type]?.(messages, payload) ?? messages;
