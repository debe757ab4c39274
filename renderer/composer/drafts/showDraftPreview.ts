import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';
import { shortPreview } from '../../foundation/messageText/shortPreview';
import type { AppThunk } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { roomDraft } from './roomDrafts';

/**
 * Returns the fields to update in a chat whose draft has changed. `writtenPreview` is null if the server has the same
 * text. The chat list then shows the server's preview, `draftPreview`.
 */
export function draftFields(roomId: number | null | undefined, html: string): Partial<Chat> {
  const { body, text } = editorHtmlToMarkup(html);
  const isSaved = roomId ? roomDraft(roomId).saved === body : false;
  return { messageBody: html, writtenPreview: isSaved ? null : shortPreview(text) };
}

/**
 * Shows the server's draft in the chat list, or no draft if `draftPreview` is null. Without `setChatOverlay`, a delayed
 * response with the list of rooms could bring back the previous preview.
 */
export const showDraftPreview =
  (chatId: string, draftPreview: string | null): AppThunk =>
  (dispatch) => {
    setChatOverlay(chatId, { draftPreview });
    dispatch(updateChat({ id: chatId, draftPreview, writtenPreview: null }));
  };
