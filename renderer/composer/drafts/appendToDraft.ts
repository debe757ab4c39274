import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import type { AppThunk } from '../../foundation/store/store';
import { draftHandedOff } from '../composerSlice';
import { draftHtmlOf, forgetTyped, keepDraft } from '../kept/keptDrafts';
import { scheduleDraftSave } from './serverDrafts';

/** Adds words to the end of what is written in a chat, whichever chat is open. */
export const appendToDraft =
  (chatId: string, words: string): AppThunk =>
  (dispatch, getState) => {
    const chat = getState().chats.byId.get(chatId);
    if (!chat) return;
    const now = draftHtmlOf(getState(), chatId);
    const isJoined = now === '' || /(\s|&nbsp;|<br>)$/.test(now);
    const html = `${now}${isJoined ? '' : ' '}${escapeHtmlText(words)} `;
    forgetTyped(chatId);
    dispatch(updateChat({ id: chatId, messageBody: html }));
    dispatch(keepDraft(chatId));
    dispatch(scheduleDraftSave({ chatId, roomId: chat.teamId, html }));
    // The open composer shows the draft only when it is told of it.
    if (getState().navigation.selectedChatId === chatId) dispatch(draftHandedOff(chatId));
  };
