import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';
import { shortPreview } from '../../foundation/messageText/shortPreview';
import type { AppThunk } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { roomDraft } from './roomDrafts';

/** What stands in a chat's box, with what its row shows of that. Of what the server has, the server tells. */
export function writtenIn(roomId: number | null | undefined, html: string): Partial<Chat> {
  const { body, text } = editorHtmlToMarkup(html);
  const isSaved = roomId ? roomDraft(roomId).saved === body : false;
  return { messageBody: html, writtenPreview: isSaved ? null : shortPreview(text) };
}

/** What the chat list shows of a draft that the server has; null when there is none. A room list that is being read may be older. */
export const showDraftPreview =
  (chatId: string, draftPreview: string | null): AppThunk =>
  (dispatch) => {
    setChatOverlay(chatId, { draftPreview });
    dispatch(updateChat({ id: chatId, draftPreview, writtenPreview: null }));
  };
