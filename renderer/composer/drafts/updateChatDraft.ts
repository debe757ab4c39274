import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import type { AppThunk } from '../../foundation/store/store';
import { draftHandedOff } from '../composerSlice';
import { draftHtmlOf, forgetTyped, saveChatDraft } from '../unsent/savedDrafts';
import { scheduleDraftSave } from './serverDrafts';
import { draftFields } from './showDraftPreview';

/** Changes the draft of a chat, whether or not the chat is open. */
export const updateChatDraft =
  (chatId: string, change: (html: string) => string): AppThunk =>
  (dispatch, getState) => {
    const chat = getState().chats.byId.get(chatId);
    if (!chat) return;
    const html = change(draftHtmlOf(getState(), chatId));
    forgetTyped(chatId);
    dispatch(updateChat({ id: chatId, ...draftFields(chat.teamId, html) }));
    dispatch(saveChatDraft(chatId));
    dispatch(scheduleDraftSave({ chatId, roomId: chat.teamId, html }));
    // If the chat is open, its composer must be told to show the new draft.
    if (getState().navigation.selectedChatId === chatId) dispatch(draftHandedOff(chatId));
  };

export const appendToDraft = (chatId: string, words: string) =>
  updateChatDraft(chatId, (html) => {
    const isJoined = html === '' || /(\s|&nbsp;|<br>)$/.test(html);
    return `${html}${isJoined ? '' : ' '}${escapeHtmlText(words)} `;
  });
