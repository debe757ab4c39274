import {
  deleteMessagesIndexDB,
  updateChatHistoryCahceIndexDb,
  updateChatHistoryIndexDb,
  updateMarkAsAckMessageIndexDB,
  updateMessageIndexDB,
  updateReactionMessageIndexDB,
} from '../../foundation/database/historyCacheWriters';
import { parseMessages } from '../history/parseMessages';
import { addReactionAsyncTarnis, removeReactionAsyncTarnis } from '../reactions/messageReactions';
import {
  addMessage,
  addMessages,
  deleteMessage,
  messagePanelReplaceMessageId,
  unloadMessages,
  updateMessage,
} from '../store/messageUpdates';
import { sendForTranslation } from '../translation/sendForTranslation';
import { acknowledgeMessageAsync } from './acknowledgeMessageAsync';
import { deleteMessageAsyncTarnis, deleteMessagesAsync } from './deleteMessagesAsync';
import { editMessageAsyncTarnis } from './editMessageAsyncTarnis';

/** Actions that change messages in the store, on the server or in the local database. */
export const messagePanelActions = {
  addMessage,
  addMessages,
  parseMessages,
  deleteMessage,
  deleteMessages: unloadMessages,
  messagePanelReplaceMessageId,
  updateMessage,
  addReactionAsyncTarnis,
  removeReactionAsyncTarnis,
  deleteMessagesAsync,
  editMessageAsyncTarnis,
  deleteMessageAsyncTarnis,
  acknowledgeMessageAsync,
  sendForTranslation,
  updateChatHistoryIndexDb,
  updateChatHistoryCahceIndexDb,
  deleteMessagesIndexDB,
  updateMessageIndexDB,
  updateMarkAsAckMessageIndexDB,
  updateReactionMessageIndexDB,
};
