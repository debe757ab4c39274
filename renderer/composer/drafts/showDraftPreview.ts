import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';
import { shortPreview } from '../../foundation/messageText/shortPreview';
import type { AppThunk } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { roomDraft } from './roomDrafts';

/**
 * Returns the fields of a chat for a new draft: its text and its preview in the chat list. The preview is null when the
 * server has the same text, because the chat list then shows the server's `draftPreview`.
 */
export function writtenIn(roomId: number | null | undefined, html: string): Partial<Chat> {
  const { body, text } = editorHtmlToMarkup(html);
  const isSaved = roomId ? roomDraft(roomId).saved === body : false;
  return { messageBody: html, writtenPreview: isSaved ? null : shortPreview(text) };
}

/**
 * Sets the chat list's preview of a draft that the server has. Null when it has none. `setChatOverlay` keeps the
 * preview when a room list arrives that was requested earlier.
 */
export const showDraftPreview =
  (chatId: string, draftPreview: string | null): AppThunk =>
  (dispatch) => {
    setChatOverlay(chatId, { draftPreview });
    dispatch(updateChat({ id: chatId, draftPreview, writtenPreview: null }));
  };
