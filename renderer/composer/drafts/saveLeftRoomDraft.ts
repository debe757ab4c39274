/*
 * Moves unsent text between the composer and the `leftRooms` entries when the user leaves a room
 * or comes back to it. On leaving, the draft is read, its local copy and pending server save are
 * dropped, and the text is added to the room's entry. On return, the entry is cleared and its body
 * goes into the draft. Text is stored as markup and converted at both ends.
 */
import { lateBound } from '../../foundation/lateBound';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { isOwnRemoval } from '../../foundation/session/runOwnRemoval';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showLossWarning } from '../../realtime/notices/showLossWarning';
import type { Chat } from '../../server/chatAdapters/records';
import { readThreadDrafts } from '../../threads/threadDrafts';
import { unfinishedEdits } from '../edit/unfinishedEdits';
import { returnTextToDraft } from '../send/returnTextToDraft';
import { returnUnsentMessages } from '../send/returnUnsentMessages';
import { deleteSavedDraft, draftHtmlOf } from '../unsent/savedDrafts';
import { addToLeftRoom, leftRoomKey, leftRooms, recordLeftChat } from './leftRooms';
import { forgetRoomDraft } from './roomDrafts';

/**
 * Returns one correction per line, or an empty string when the room has none, which then doesn't
 * count as words.
 */
const correctionsIn = (account: string, room: number): string =>
  unfinishedEdits
    .all(account)
    .filter(({ roomId }) => roomId === room)
    .map(({ html }) => editorHtmlToMarkup(html).body)
    .join('\n');

/**
 * Called when the user is no longer in a chat's room. Moves the draft, unfinished edits and unsent messages to the
 * drafts view, and tells the user.
 */
export const saveLeftRoomDraft =
  (chat: Chat): AppThunk =>
  (dispatch, getState) => {
    const { id, teamId, name } = chat;
    // From here on, `saveForLeftChat` can find the room by chat ID, so text that turns up later
    // still reaches the drafts view.
    recordLeftChat(chat);
    dispatch(returnUnsentMessages(id));
    const { body } = editorHtmlToMarkup(draftHtmlOf(getState(), id));
    deleteSavedDraft(id);
    const account = selectAccountKey(getState());
    const roomId = Number(teamId);
    // Cancels the save timer too, which would otherwise still fire for a room whose draft can't be
    // saved any more.
    forgetRoomDraft(roomId);
    const at = Date.now();
    const replies = Object.keys(readThreadDrafts(account, at));
    const corrections = account ? correctionsIn(account, roomId) : '';
    const hasWords = Boolean(body.trim() || corrections) || replies.some((place) => place.startsWith(`${roomId}:`));
    if (!account || !hasWords) {
      const isOpen = getState().navigation.selectedChatId === id;
      // With nothing to move, a warning is worth showing only if the chat vanishes before the
      // user's eyes and they didn't leave it themselves.
      if (isOpen && !isOwnRemoval(`room ${roomId}`)) showLossWarning(name, 'chat_mention_room_left');
      return;
    }
    addToLeftRoom(account, { roomId, name: name ?? '', body, corrections, at });
    const action = { label: 'chat_drafts', onClick: () => dispatch(lateBound.getChatsActions().openDraftsView()) };
    showLossWarning(name, 'chat_mention_room_left', action);
  };

/**
 * Called when the user opens a chat. If they have joined its room again, moves the draft back from the drafts view to
 * the composer.
 */
export const restoreLeftRoomDraft =
  (chatId: string, roomId: number | null): AppThunk =>
  (dispatch, getState) => {
    const account = selectAccountKey(getState());
    const left = account && roomId ? leftRooms.read(account, leftRoomKey(roomId)) : null;
    if (!account || !left) return;
    leftRooms.keep(account, leftRoomKey(left.roomId), null);
    // The body is empty when the entry was stored for thread replies or corrections alone.
    if (left.body) dispatch(returnTextToDraft({ chatId, html: markupToEditorHtml(left.body) }));
  };
