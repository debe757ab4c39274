import { chatPanelReplaceMessageId, updateLastMessageID } from '../../chats/lifecycle/chatUpdates';
import { updateMessageIdIndexDB, updateMessageIndexDB } from '../../foundation/database/historyCacheWriters';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import { changeOfMessage } from './changeOfMessage';
import { createMessageRecord, type MessageFields } from './createMessageRecord';
import {
  type MessageActionOf,
  type MessageActionType,
  type MessageChange,
  type ReplacedMessageId,
  messagePanelActionTypes as types,
} from './messagePanelActionTypes';
import { withPending } from './pendingChanges';
import { noteChange } from './readingOrder';

const TAG = '[MessagePanel/messageOps]';

/** An action of the messages store, checked against what its type brings. */
const act = <Type extends MessageActionType>(action: MessageActionOf<Type> & { type: Type }) => action;

export const addMessage = (fields: MessageFields) =>
  act({ type: types.MESSAGE_PANEL_ADD_MESSAGE, message: createMessageRecord(fields) });
export const addMessages = (messages: Readonly<Record<string, Message>>) =>
  act({ type: types.MESSAGE_PANEL_ADD_MESSAGES, messages });
export const deleteMessage = (messageId: string) => act({ type: types.MESSAGE_PANEL_DELETE_MESSAGE, messageId });
/** For a message that was deleted while it was not loaded. */
export const messageGone = (roomId: number, serverId: number) =>
  act({ type: types.MESSAGE_PANEL_MESSAGE_GONE, roomId, serverId });
/** The messages are still there on the server, but nothing here shows them any more. */
export const unloadMessages = (messageIds: readonly string[]) =>
  act({ type: types.MESSAGE_PANEL_UNLOAD_MESSAGES, messageIds });

/**
 * Changes a message that is loaded, and its copy in the history kept on this machine, to what the server tells of it. What
 * the person has changed meanwhile goes on showing (`changes/changeMessage.ts`). With `isArrival` the server tells all of a
 * message that has just come there: a page that has it is none the older for that.
 */
export const updateMessage =
  (change: MessageChange, isArrival = false): AppThunk =>
  (dispatch, getState) => {
    const { teamId, serverId } = getState().messages.byId.get(change.id) ?? {};
    dispatch(layOverMessage(withPending(teamId, serverId, change), isArrival));
  };

/** Like `updateMessage`, with fields that show as they are. */
export const layOverMessage =
  (change: MessageChange, isArrival = false): AppThunk =>
  (dispatch, getState) => {
    try {
      const stored = getState().messages.byId.get(change.id);
      if (!stored) return;
      const message = changeOfMessage(stored, change);
      if (!isArrival) noteChange(stored.teamId, stored.serverId);
      dispatch(updateMessageIndexDB(message));
      dispatch(act({ type: types.UPDATE_MESSAGE, message }));
    } catch (failure) {
      log.error(TAG, failure);
    }
  };

/** The server has taken in a message that stood here under a key of its own. */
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
