import { lateBound } from '../../foundation/lateBound';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import type { Chat } from '../../server/chatAdapters/records';
import { readThreadDrafts } from '../../threads/threadDrafts';
import { draftHtmlOf, forgetKeptDraft } from '../kept/keptDrafts';
import { putBackDraft } from '../send/putBackDraft';
import { leftRooms, placeOfRoom } from './leftRooms';

const TOAST_MS = 10_000;

/**
 * The person is no longer in the room of a chat. What they were writing there has no place any more, and is theirs: it waits
 * among their drafts.
 */
export const handBackDraft =
  ({ id, teamId, name }: Chat): AppThunk =>
  (dispatch, getState) => {
    const { body } = editorHtmlToMarkup(draftHtmlOf(getState(), id));
    forgetKeptDraft(id);
    const account = selectAccountKey(getState());
    const roomId = Number(teamId);
    const at = Date.now();
    const replies = Object.keys(readThreadDrafts(getState().auth.currentUserId, at));
    if (!account || !(body.trim() || replies.some((place) => place.startsWith(`${roomId}:`)))) return;
    leftRooms.keep(account, placeOfRoom(roomId), { roomId, name: name ?? '', body, at });
    const action = { label: 'chat_drafts', onClick: () => dispatch(lateBound.getChatsActions().openDraftsView()) };
    const words = [name, translator.__('chat_mention_room_left')].filter(Boolean).join(': ');
    showToast(words, 'warning', { autoClose: TOAST_MS, action });
  };

/** The person is in the room again, and opens its chat. */
export const returnDraft =
  (chatId: string, roomId: number | null): AppThunk =>
  (dispatch, getState) => {
    const account = selectAccountKey(getState());
    const left = account && roomId ? leftRooms.read(account, placeOfRoom(roomId)) : null;
    if (!account || !left) return;
    leftRooms.keep(account, placeOfRoom(left.roomId), null);
    if (left.body) dispatch(putBackDraft({ chatId, html: markupToEditorHtml(left.body) }));
  };
