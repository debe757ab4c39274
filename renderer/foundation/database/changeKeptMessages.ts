import { historyMessageTypes as types } from './historyMessageTypes';
import type { CachedMessage, CachedReaction } from './messengerDb';

type Messages = CachedMessage[];

interface ReactionChange {
  messageID: string;
  reaction: string;
  userId: string | number;
  reactionsConfig?: Array<{ key: string }>;
  reactionLimitPerUser?: unknown;
}

/** As the page posts it. */
export interface KeptChange {
  type: string;
  payload: unknown;
}

const changeOne = (messages: Messages, messageId: string, change: (message: CachedMessage) => CachedMessage) =>
  messages.map((message) => (message.id === messageId ? change(message) : message));

const without = (reaction: CachedReaction, person: number): CachedReaction => ({
  ...reaction,
  user_ids: reaction.user_ids.filter((id) => Number(id) !== person),
});

const isUsed = (reaction: CachedReaction) => reaction.user_ids.length > 0;

function withReaction(reactions: CachedReaction[], change: ReactionChange): CachedReaction[] {
  const person = Number(change.userId);
  const at = reactions.findIndex(({ key }) => key === change.reaction);
  const configured = change.reactionsConfig?.findIndex(({ key }) => key === change.reaction) ?? -1;
  const given = { key: change.reaction, user_ids: [...(reactions[at]?.user_ids ?? []), person] };
  const next =
    at >= 0 ? reactions.with(at, given) : reactions.toSpliced(configured < 0 ? reactions.length : configured, 0, given);
  if (!change.reactionLimitPerUser) return next;
  return next.map((reaction) => (reaction === given ? given : without(reaction, person))).filter(isUsed);
}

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
    const isDeleted = ({ id, serverId }: CachedMessage) =>
      deletedMessageIds.includes(id) || (deletedServerId !== undefined && serverId === deletedServerId);
    return messages.filter((message) => !isDeleted(message));
  },

  [types.HISTORY_SET_UPDATEMESSAGEID]: (messages, change: { oldMessageId: string; newMessageId: string }) =>
    changeOne(messages, change.oldMessageId, (message) => ({ ...message, id: change.newMessageId })),

  [types.HISTORY_SET_UPDATEMESSAGE]: (messages, change: { messageID: string; message: Partial<CachedMessage> }) =>
    changeOne(messages, change.messageID, (message) => ({ ...message, ...change.message })),

  [types.HISTORY_SET_UPDATEMESSAGEADDREACTION]: (messages, change: ReactionChange) =>
    changeOne(messages, change.messageID, (message) =>
      message.reactions ? { ...message, reactions: withReaction(message.reactions, change) } : message,
    ),

  [types.HISTORY_SET_UPDATEMESSAGEDELETEREACTION]: (messages, change: ReactionChange) =>
    changeOne(messages, change.messageID, (message) => ({
      ...message,
      reactions: message.reactions
        ?.map((reaction) => (reaction.key === change.reaction ? without(reaction, Number(change.userId)) : reaction))
        .filter(isUsed),
    })),
};

export const isKeptChange = (type: string): boolean => Object.hasOwn(changes, type);

/** The messages that are kept of a chat, after a change. */
export const changeKeptMessages = (messages: Messages, { type, payload }: KeptChange): Messages =>
  changes[type]?.(messages, payload) ?? messages;
