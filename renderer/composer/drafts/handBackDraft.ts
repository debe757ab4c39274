import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { copyToClipboard } from '../../foundation/utils/copyToClipboard';
import { showToast } from '../../foundation/utils/showToast';
import type { Chat } from '../../server/chatAdapters/records';
import { draftHtmlOf, forgetKeptDraft } from '../kept/keptDrafts';

/** The person is no longer in the room of a chat: what they were writing there has no place any more, and is theirs. */
export const handBackDraft =
  ({ id, name }: Chat): AppThunk =>
  (_dispatch, getState) => {
    const { text } = editorHtmlToMarkup(draftHtmlOf(getState(), id));
    forgetKeptDraft(id);
    if (!text.trim()) return;
    const action = { label: 'chat_copy_text', onClick: () => void copyToClipboard(text) };
    const words = [name, translator.__('chat_mention_room_left')].filter(Boolean).join(': ');
    showToast(words, 'warning', { autoClose: false, action });
  };
