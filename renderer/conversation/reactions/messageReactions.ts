/*
 * Adds and removes the user's own reactions. The two exported actions for the conversation go
 * through changeInConversation, which turns the store key into a server ID and then dispatches
 * changeReaction. That one describes the change to changeMessage in three parts: how to apply it
 * to a message, how to send it, and how to tell whether a message already shows it.
 */
import { log } from '../../foundation/log/log';
import { withoutReaction, withReaction } from '../../foundation/messageText/reactionChanges';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { scrollMessageIntoView } from '../../foundation/utils/timing';
import type { Reaction } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { changeMessage } from '../changes/changeMessage';
import { hasReacted } from './hasReacted';
import { recordReactionUsage } from './reactionUsage';

type Id = string | number;

interface ReactionRequest {
  /** Key of the message in the store, not its server ID. */
  messageId: string;
  userId: Id;
  reaction: string;
  roomId: Id;
}

/**
 * Returns the message's reactions with the user's own one added. If nobody has given this reaction yet, it is inserted
 * at the index that it has in the company's list, or last if that list doesn't contain it.
 */
function reactionsWith({ auth }: RootState, reactions: readonly Reaction[], person: number, key: string): Reaction[] {
  const isReaction = (one: { key: string }) => one.key === key;
  const { reactionsConfig = [], reactionLimitPerUser } = auth.conf;
  // The position in the message wins over the one in the configuration, so a reaction that is
  // already there doesn't move. With 👍, ❤️, 😂 configured and only 😂 on the message, adding 😂 gives
  // index 0, ❤️ gives 1 from the configuration, and an emoji in neither list gives 1, the length
  // of the message's list.
  const standing = reactions.findIndex(isReaction);
  const configured = reactionsConfig.findIndex(isReaction);
  const place = standing >= 0 ? standing : configured;
  const index = place >= 0 ? place : reactions.length;
  return withReaction(reactions, { key, person, index, isOnlyOne: Boolean(reactionLimitPerUser) });
}

interface ReactionChange {
  roomId: Id;
  serverId: number;
  reaction: string;
  isAdded: boolean;
}

/** Adds or removes the user's reaction. Resolves to true when the server has accepted the change. */
export const changeReaction =
  ({ roomId, serverId, reaction, isAdded }: ReactionChange): AppThunk<Promise<boolean>> =>
  (dispatch, getState) => {
    const { currentUserId: userId, sessionId } = getState().auth;
    const person = Number(userId);
    // Usage is counted for additions only, and before the server has answered, so a rejected
    // addition counts too.
    if (isAdded) recordReactionUsage(userId, reaction);
    return dispatch(
      changeMessage({
        roomId: Number(roomId),
        serverId,
        tag: `[message panel ${isAdded ? 'addReactionAsyncTarnis' : 'removeReactionAsyncTarnis'}]`,
        // Works on the message that it is given and not on one captured earlier, so reactions from
        // other people are kept. A message without reactions is treated as having an empty list.
        apply: ({ reactions = [] }) => ({
          reactions: isAdded
            ? reactionsWith(getState(), reactions, person, reaction)
            : withoutReaction(reactions, reaction, person),
        }),
        send: () =>
          isAdded
            ? chatService.addReaction(sessionId, roomId, serverId, { emoji: reaction })
            : chatService.removeReaction(sessionId, roomId, serverId, reaction),
        // True when the message agrees with the request. For a removal, hasReacted must be false:
        // if the user is not among the people, false === false gives true.
        isIn: ({ reactions = [] }) => hasReacted(reactions, reaction, person) === isAdded,
      }),
    );
  };

const changeInConversation =
  (name: string, { messageId, userId, reaction, roomId }: ReactionRequest, isAdded: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // The request's userId is only checked for being present. The person whose reaction changes is
    // the current user in the auth state, read by changeReaction.
    if (!messageId || !roomId || !reaction || !userId) return;
    const { serverId, chatId } = getState().messages.byId.get(messageId) ?? {};
    // A message without a server ID can't be named in a request to the server, so the change is
    // logged and dropped.
    if (!serverId) {
      log.error(`[${name}] no serverId for ${messageId}`);
      return;
    }
    // Not awaited yet, so that the scrolling below doesn't wait for the server. The boolean result
    // is not passed on to the caller.
    const changing = dispatch(changeReaction({ roomId, serverId, reaction, isAdded }));
    // Only an addition to the last message of the chat scrolls. Reacting to an older message
    // leaves the reading position alone.
    const isLast = getState().chats.byId.get(chatId)?.lastMsgId === messageId;
    if (isAdded && isLast) scrollMessageIntoView(messageId, 0);
    await changing;
  };

export const addReactionAsyncTarnis = (request: ReactionRequest) =>
  changeInConversation('addReactionAsyncTarnis', request, true);

export const removeReactionAsyncTarnis = (request: ReactionRequest) =>
  changeInConversation('removeReactionAsyncTarnis', request, false);
