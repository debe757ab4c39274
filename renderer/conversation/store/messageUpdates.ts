import { chatPanelReplaceMessageId, updateLastMessageID } from '../../chats/lifecycle/chatUpdates';
import { updateMessageIdIndexDB, updateMessageIndexDB } from '../../foundation/database/historyCacheWriters';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import { changeOfMessage } from './changeOfMessage';
import { createMessageRecord, type MessageFields } from './createMessageRecord';
import { recordChange } from './messageLoadOrder';
import {
  type MessageActionOf,
  type MessageActionType,
  type MessageChange,
  type ReplacedMessageId,
  messagePanelActionTypes as types,
} from './messagePanelActionTypes';
import { withPending } from './pendingChanges';

const TAG = '[MessagePanel/messageOps]';

/** Only lets TypeScript check the fields of an action. Returns the action unchanged. */
const act = <Type extends MessageActionType>(action: MessageActionOf<Type> & { type: Type }) => action;

export const addMessage = (fields: MessageFields) =>
  act({ type: types.MESSAGE_PANEL_ADD_MESSAGE, message: createMessageRecord(fields) });
export const addMessages = (messages: Readonly<Record<string, Message>>) =>
  act({ type: types.MESSAGE_PANEL_ADD_MESSAGES, messages });
export const deleteMessage = (messageId: string) => act({ type: types.MESSAGE_PANEL_DELETE_MESSAGE, messageId });
/** Records the deletion of a message that isn't loaded, so that a late response can't bring the message back. */
export const messageGone = (roomId: number, serverId: number) =>
  act({ type: types.MESSAGE_PANEL_MESSAGE_GONE, roomId, serverId });
/** Removes messages from memory when no chat shows them any more. They still exist on the server. */
export const unloadMessages = (messageIds: readonly string[]) =>
  act({ type: types.MESSAGE_PANEL_DELETE_MESSAGES, messageIds });

/**
 * Updates a loaded message with fields from the server, but keeps showing changes by the user that the server hasn't
 * confirmed yet. Set `isArrival` for a new message, so that it doesn't count as changed.
 */
export const updateMessage =
  (change: MessageChange, isArrival = false): AppThunk =>
  (dispatch, getState) => {
    const { teamId, serverId } = getState().messages.byId.get(change.id) ?? {};
    dispatch(overwriteMessage(withPending(teamId, serverId, change), isArrival));
  };

/** Like `updateMessage`, but also replaces changes by the user that the server hasn't confirmed yet. */
export const overwriteMessage =
  (change: MessageChange, isArrival = false): AppThunk =>
  (dispatch, getState) => {
    try {
      const stored = getState().messages.byId.get(change.id);
      if (!stored) return;
      const message = changeOfMessage(stored, change);
      if (!isArrival) recordChange(stored.teamId, stored.serverId);
      dispatch(updateMessageIndexDB(message));
      dispatch(act({ type: types.UPDATE_MESSAGE, message }));
    } catch (failure) {
      log.error(TAG, failure);
    }
  };

/** Called when a message has been sent. Replaces its temporary key with the final one, which contains the server ID. */
export const messagePanelReplaceMessageId =
  (replaced: ReplacedMessageId): AppThunk =>
  (dispatch, getState) => {
    const { oldMessageId, newMessageId } = replaced;
    try {
      const { chats, messages } = getState();
      const message = messages.byId.get(oldMessageId);
      if (!message) return;
      const { chatId } = message;
      if (chatId && newMessageId) dispatch(updateMessageIdIndexDB(oldMessageId, newMessageId, chatId));
      dispatch(act({ type: types.MESSAGE_PANEL_REPLACE_MESSAGE_ID, ...replaced }));
      if (!chatId || !newMessageId) return;
      if (chats.byId.get(chatId)?.lastMsgId === oldMessageId) dispatch(updateLastMessageID(chatId, newMessageId));
      dispatch(chatPanelReplaceMessageId(chatId, oldMessageId, newMessageId));
    } catch (failure) {
      log.error(TAG, failure);
    }
  };
