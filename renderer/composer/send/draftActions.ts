import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import type { AttachmentItem, Chat, Message } from '../../server/chatAdapters/records';
import { MAX_UPLOAD_FILES } from '../../server/chatService/checkChatUploads';
import { backupPersonChosen, backupWaitChosen } from '../composerSlice';
import { draftFields } from '../drafts/showDraftPreview';
import { forgetTyped, saveChatDraft } from '../unsent/savedDrafts';
import { takeAckSettings } from './returnedMessage';
import { sendBarActionTypes as types } from './sendBarActionTypes';

const TAG = '[SendBar/actions]';

/**
 * Changes the draft of `chatId`, or of the open chat. After an `await`, callers must pass `chatId`, because the user
 * may have opened another chat.
 */
const changeDraft =
  (chatId: string | undefined, toFields: (chat: Chat) => Partial<Chat>): AppThunk =>
  (dispatch, getState) => {
    const { chats, navigation } = getState();
    const chat = chats.byId.get(chatId ?? navigation.selectedChatId);
    if (!chat) return;
    const fields = toFields(chat);
    if (fields.messageBody !== undefined) forgetTyped(chat.id);
    dispatch(updateChat({ ...fields, id: chat.id }));
    dispatch(saveChatDraft(chat.id));
  };

export const setMessageBody = (html: string, chatId?: string) =>
  changeDraft(chatId, ({ teamId }) => draftFields(teamId, html));
export const clearMessageBody = (chatId?: string) => setMessageBody('', chatId);

/** Stores the text of the open chat's composer. */
export const setLocalMessageBody = (html: string) => ({ type: types.SET_MESSAGE_BODY, msg: html });

export const toggleIsImpMsg =
  (flag?: boolean): AppThunk =>
  (dispatch, getState) =>
    void dispatch({ type: types.TOGGLE_IS_IMP_MSG, flag: flag ?? !getState().sendBar.isImportantMsg });

export const toggleIsReadReceipt =
  (flag?: boolean): AppThunk =>
  (dispatch, getState) =>
    void dispatch({ type: types.TOGGLE_IS_READ_RECEIPT, flag: flag ?? !getState().sendBar.isReadReceipt });

/**
 * Restores the Important or read receipt setting of a message that was put back into the composer. If the user has
 * already chosen a setting for the next message, that setting is kept.
 */
export const restoreAckSettings =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const { ackType, backup } = takeAckSettings(chatId) ?? {};
    const { isImportantMsg, isReadReceipt } = getState().sendBar;
    if (isImportantMsg || isReadReceipt) return;
    if (ackType === 'R') dispatch(toggleIsReadReceipt(true));
    if (ackType !== 'T') return;
    dispatch(toggleIsImpMsg(true));
    if (!backup) return;
    dispatch(backupPersonChosen({ chatId, person: backup.person }));
    dispatch(backupWaitChosen({ chatId, minutes: backup.minutes }));
  };

/**
 * Called when the user opens another chat. Switches off Important and read receipt, because they were meant for a
 * message in the previous chat.
 */
export const cleanData =
  (chatId?: string): AppThunk =>
  (dispatch) => {
    try {
      dispatch(toggleIsImpMsg(false));
      dispatch(toggleIsReadReceipt(false));
      if (chatId) dispatch(restoreAckSettings(chatId));
    } catch (failure) {
      log.error(TAG, failure);
    }
  };

export const addMultimediaMsg = (item: AttachmentItem, chatId?: string) =>
  changeDraft(chatId, ({ multimediaMessageBody: items = [] }) =>
    items.length < MAX_UPLOAD_FILES ? { multimediaMessageBody: [...items, item] } : {},
  );

export const removeMultimediaMsg = (itemId: string, chatId?: string) =>
  changeDraft(chatId, ({ multimediaMessageBody: items = [] }) => ({
    multimediaMessageBody: items.filter(({ id }) => id !== itemId),
  }));

/** Unlike `clearMessageBody`, this also removes the files and the quoted message. */
export const clearDraft = (chatId: string) =>
  changeDraft(chatId, ({ teamId }) => ({
    ...draftFields(teamId, ''),
    multimediaMessageBody: [],
    replyMessageBody: null,
  }));

export const clearAllMultimediaMsg = (chatId?: string) => changeDraft(chatId, () => ({ multimediaMessageBody: [] }));

export const setReplyMessageBody = (message: Message | null, chatId?: string) =>
  changeDraft(chatId, () => ({ replyMessageBody: message }));
export const clearReplyMessageBody = (chatId?: string) => setReplyMessageBody(null, chatId);

export const setLastTypingTime =
  (time: string | number): AppThunk =>
  (dispatch, getState) =>
    dispatch(updateChat({ id: getState().navigation.selectedChatId, lastTypingEventTime: time }));
