import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { scrollMessageIntoView } from '../../foundation/utils/timing';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { messagePanelActionTypes as types } from '../store/messagePanelActionTypes';
import { updateMessage } from '../store/messageUpdates';
import { recordReactionUsage } from './reactionUsage';
import { undoReactionChange } from './undoReactionChange';

type Id = string | number;

export interface ReactionRequest {
  /** The message's key. */
  messageId: string;
  userId: Id;
  /** The emoji. */
  reaction: string;
  roomId: Id;
}

/** Shows a person's reaction: where it stands already, else at its place in the company's order, else last. */
export const addReaction =
  (messageId: string, userId: Id, reaction: string): AppThunk =>
  (dispatch, getState) => {
    const { messages, chats, auth } = getState();
    const message = messages.byId.get(messageId);
    if (!message) return;
    const isReaction = ({ key }: { key: string }) => key === reaction;
    const { reactionsConfig = [], reactionLimitPerUser } = auth.conf;
    const standing = message.reactions.findIndex(isReaction);
    const configured = reactionsConfig.findIndex(isReaction);
    const place = standing >= 0 ? standing : configured;
    const index = place >= 0 ? place : message.reactions.length;
    const added = { messageId, userId, reaction, index, hasReaction: standing >= 0, reactionLimitPerUser };
    dispatch({ type: types.MESSAGE_PANEL_ADD_REACTION, ...added });
    if (chats.byId.get(message.chatId)?.lastMsgId === messageId) scrollMessageIntoView(messageId, 0);
  };

export const deleteReaction = (messageId: string, userId: Id, reaction: string) => ({
  type: types.MESSAGE_PANEL_DELETE_REACTION,
  messageId,
  userId,
  reaction,
});

/** The change shows at once, and is undone when the server refuses. */
const changeReaction =
  (name: string, request: ReactionRequest, isAdded: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { messageId, userId, reaction, roomId } = request;
    if (!messageId || !roomId || !reaction || !userId) return;
    const reactionsNow = () => getState().messages.byId.get(messageId)?.reactions;
    const serverId = getState().messages.byId.get(messageId)?.serverId;
    const before = reactionsNow();
    if (!serverId || !before) {
      log.error(`[${name}] no serverId for ${messageId}`);
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    dispatch(isAdded ? addReaction(messageId, userId, reaction) : deleteReaction(messageId, userId, reaction));
    if (isAdded) recordReactionUsage(userId, reaction);
    const after = reactionsNow() ?? before;
    try {
      const { sessionId } = getState().auth;
      if (isAdded) await chatService.addReaction(sessionId, roomId, serverId, { emoji: reaction });
      else await chatService.removeReaction(sessionId, roomId, serverId, reaction);
    } catch (failure) {
      log.error(`[messagePanel actions] ${name} : `, (failure as Error)?.message);
      if (!stillSignedIn()) return;
      const now = reactionsNow();
      if (now) {
        const reactions = undoReactionChange(now, { before, after }, Number(userId));
        dispatch(updateMessage({ id: messageId, reactions }));
      }
      dispatch(handleCommonErr(failure, `[message panel ${name}]`));
    }
  };

export const addReactionAsyncTarnis = (request: ReactionRequest) =>
  changeReaction('addReactionAsyncTarnis', request, true);

export const removeReactionAsyncTarnis = (request: ReactionRequest) =>
  changeReaction('removeReactionAsyncTarnis', request, false);
