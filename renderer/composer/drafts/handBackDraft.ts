/*
 * Carries the words of a lost room over to the account's `leftRooms` entries, and back into the
 * composer once the user opens the room's chat again. Leaving collects the draft and the
 * corrections as markup, stores them, and warns with a button for the drafts view. Returning gives
 * up the entry first and then hands its body over as editor HTML. Without an account, neither
 * direction touches the entries.
 */
import { lateBound } from '../../foundation/lateBound';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { isByOwnHand } from '../../foundation/session/byOwnHand';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { tellOfLoss } from '../../realtime/notices/tellOfLoss';
import type { Chat } from '../../server/chatAdapters/records';
import { readThreadDrafts } from '../../threads/threadDrafts';
import { keptEdits } from '../edit/keptEdits';
import { draftHtmlOf, forgetKeptDraft } from '../kept/keptDrafts';
import { putBackDraft } from '../send/putBackDraft';
import { takeBackUnsent } from '../send/takeBackUnsent';
import { addToLeftRoom, leftRooms, noteGoneChat, placeOfRoom } from './leftRooms';
import { forgetRoomDraft } from './roomDrafts';

const correctionsIn = (account: string, room: number): string =>
  keptEdits
    .all(account)
    .filter(({ roomId }) => roomId === room)
    .map(({ html }) => editorHtmlToMarkup(html).body)
    .join('\n');

/**
 * Called when the user is no longer in a chat's room. Moves the draft, unfinished edits and unsent messages to the
 * drafts view, and tells the user.
 */
export const handBackDraft =
  (chat: Chat): AppThunk =>
  (dispatch, getState) => {
    const { id, teamId, name } = chat;
    noteGoneChat(chat);
    // Runs before the draft is read below, so that anything it puts into the draft is moved along
    // with it.
    dispatch(takeBackUnsent(id));
    const { body } = editorHtmlToMarkup(draftHtmlOf(getState(), id));
    forgetKeptDraft(id);
    const account = selectAccountKey(getState());
    const roomId = Number(teamId);
    forgetRoomDraft(roomId);
    const at = Date.now();
    const replies = Object.keys(readThreadDrafts(account, at));
    const corrections = account ? correctionsIn(account, roomId) : '';
    // Thread drafts are keyed by place, and the colon keeps room 5 from matching a key of room 55.
    // A reply alone counts as words, so the stored body can be empty.
    const hasWords = Boolean(body.trim() || corrections) || replies.some((place) => place.startsWith(`${roomId}:`));
    if (!account || !hasWords) {
      const isOpen = getState().navigation.selectedChatId === id;
      if (isOpen && !isByOwnHand(`room ${roomId}`)) tellOfLoss(name, 'chat_mention_room_left');
      return;
    }
    addToLeftRoom(account, { roomId, name: name ?? '', body, corrections, at });
    const action = { label: 'chat_drafts', onClick: () => dispatch(lateBound.getChatsActions().openDraftsView()) };
    tellOfLoss(name, 'chat_mention_room_left', action);
  };

/**
 * Called when the user opens a chat. If they have joined its room again, moves the draft back from the drafts view to
 * the composer.
 */
export const returnDraft =
  (chatId: string, roomId: number | null): AppThunk =>
  (dispatch, getState) => {
    const account = selectAccountKey(getState());
    const left = account && roomId ? leftRooms.read(account, placeOfRoom(roomId)) : null;
    if (!account || !left) return;
    // Comes before the text is put back, so that opening the chat a second time doesn't add it
    // again.
    leftRooms.keep(account, placeOfRoom(left.roomId), null);
    if (left.body) dispatch(putBackDraft({ chatId, html: markupToEditorHtml(left.body) }));
  };
