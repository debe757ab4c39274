import { lateBound } from '../../foundation/lateBound';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import type { Chat } from '../../server/chatAdapters/records';
import { keepDraftsOfLeftRoom, takeDraftOfLeftRoom } from '../../threads/threadDrafts';
import { draftHtmlOf, forgetKeptDraft } from '../kept/keptDrafts';
import { putBackDraft } from '../send/putBackDraft';

const TOAST_MS = 10_000;

/**
 * The person is no longer in the room of a chat. What they were writing there has no place any more, and is theirs: it waits
 * among their drafts.
 */
export const handBackDraft =
  ({ id, teamId, name }: Chat): AppThunk =>
  (dispatch, getState) => {
    const { body } = editorHtmlToMarkup(draftHtmlOf(getState(), id));
    const { currentUserId } = getState().auth;
    forgetKeptDraft(id);
    const room = { roomId: Number(teamId), name: name ?? '', body };
    if (!currentUserId || !keepDraftsOfLeftRoom(currentUserId, room)) return;
    const action = { label: 'chat_drafts', onClick: () => dispatch(lateBound.getChatsActions().openDraftsView()) };
    const words = [name, translator.__('chat_mention_room_left')].filter(Boolean).join(': ');
    showToast(words, 'warning', { autoClose: TOAST_MS, action });
  };

/** The person is in the room again, and opens its chat. */
export const returnDraft =
  (chatId: string, roomId: number | null): AppThunk =>
  (dispatch, getState) => {
    const { currentUserId } = getState().auth;
    const body = currentUserId && roomId ? takeDraftOfLeftRoom(currentUserId, roomId) : undefined;
    if (body) dispatch(putBackDraft({ chatId, html: markupToEditorHtml(body) }));
  };
