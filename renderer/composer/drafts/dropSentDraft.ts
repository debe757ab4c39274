/*
 * Compares a message the user sent elsewhere with this chat's draft, both as trimmed markup, and
 * empties the draft on an exact match. A different draft stops everything, while an empty one
 * still lets a matching preview leave the chat list.
 */
import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { desanitize } from '../../foundation/messageText/htmlEntities';
import { shortPreview } from '../../foundation/messageText/shortPreview';
import type { AppThunk } from '../../foundation/store/store';
import type { RealtimeEvents } from '../../realtime/featureHooks';
import { draftHtmlOf } from '../unsent/savedDrafts';
import { showDraftPreview } from './showDraftPreview';
import { updateChatDraft } from './updateChatDraft';

/**
 * Clears a chat's draft when the user has sent the same text from another device. Otherwise, they could send it twice.
 */
export const dropSentDraft =
  ({ chatId, body }: RealtimeEvents['ownMessageArrived']): AppThunk =>
  (dispatch, getState) => {
    const sent = desanitize(body).trim();
    const written = editorHtmlToMarkup(draftHtmlOf(getState(), chatId)).body.trim();
    if (!sent || (written && written !== sent)) return;
    if (written) dispatch(updateChatDraft(chatId, () => ''));
    const preview = getState().chats.byId.get(chatId)?.draftPreview;
    // `sent` is markup, so it goes through editor HTML to get the plain text that the preview is
    // compared with.
    const { text } = editorHtmlToMarkup(markupToEditorHtml(sent));
    if (preview && shortPreview(preview) === shortPreview(text)) dispatch(showDraftPreview(chatId, null));
  };
