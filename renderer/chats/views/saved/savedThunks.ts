/*
 * Loads the saved messages page by page, and saves, removes and opens them. Changes go through
 * `runSavedOperation`, which blocks a second change with the same key and calls `onDone` after
 * success; `onDone` then updates the list and the other copies of the message. A change can happen
 * while a page is loading, so list changes go through `changeLists` and loaded rows through
 * `reading.take`. Without that pair, an older response could bring back a removed row.
 */
import { busyKey } from '../../../foundation/busyKey';
import { log } from '../../../foundation/log/log';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';
import { toServerRefusal } from '../../../server/chatAdapters/failures';
import { toSavedRow } from '../../../server/chatAdapters/listRows';
import type { SavedRow } from '../../../server/chatAdapters/records';
import { eachOf, numberOrNull } from '../../../server/chatAdapters/valueRules';
import { chatService } from '../../../server/chatService/chatService';
import type { Token } from '../../../server/chatService/serviceAnswers';
import { isUnknownPath } from '../../../server/isMissingOrForbidden';
import { requireResponse } from '../../../server/requireResponse';
import { openMessageInRoom } from '../../lifecycle/openMessageInRoom';
import { selectOpenChatView } from '../chatViewsSlice';
import { showChatView } from '../openChatViews';
import { changeLists, trackListRequest } from '../shared/listChanges';
import { type PageRequest, trackRequests } from '../shared/pagedList';
import { patchSavedCopies } from './patchSavedCopies';
import { loadReminders } from './reminderThunks';
import { runSavedOperation } from './runSavedOperation';
import { savedActions as actions, SAVED_PAGE_SIZE } from './savedSlice';

const startRequest = trackRequests(({ saved }) => saved.saved.nextBefore);

export const loadSavedView =
  ({ more = false, quiet = false }: PageRequest = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { loadingMore, nextBefore } = getState().saved.saved;
    // Asking for more does nothing while another page is loading or when there are no older
    // messages.
    if (more && (loadingMore || nextBefore === null)) return;
    const isCurrent = startRequest(getState, more);
    dispatch(actions.savedLoadStarted({ more }));
    // Has to start before the request is sent, so that changes made while it is running are known
    // when the rows arrive.
    const reading = trackListRequest();
    try {
      const page = { before: more ? nextBefore : undefined, limit: SAVED_PAGE_SIZE };
      const response = requireResponse(await chatService.listSaved(getState().auth.sessionId, page));
      // A newer load may have replaced this one. Its late response is dropped, and so is its late
      // error below.
      if (!isCurrent()) return;
      const rows = eachOf(response.saved, toSavedRow);
      dispatch(reading.take(actions.savedLoaded({ rows, nextBefore: numberOrNull(response.next_before), more })));
    } catch (failure) {
      if (!isCurrent()) return;
      log.warn('[saved/load]', failure);
      dispatch(actions.savedLoadFailed({ error: toServerRefusal(failure).message, more, quiet }));
    } finally {
      // Also runs after the early returns above, so no request stays tracked after it has ended.
      reading.end();
    }
  };

export const openSavedView = (): AppThunk<Promise<void>> => async (dispatch) => {
  // The view is shown first and fills while both lists load side by side.
  dispatch(showChatView('saved'));
  await Promise.all([dispatch(loadReminders()), dispatch(loadSavedView())]);
};

/**
 * Called when the saved messages have changed. Loads them again at once if their view is open, and otherwise when the
 * user opens it.
 */
export const refreshSaved = (): AppThunk => (dispatch, getState) => {
  dispatch(actions.savedListStale());
  if (selectOpenChatView(getState()) === 'saved') void dispatch(loadSavedView({ quiet: true }));
};

interface SaveRequest {
  roomId: number | string;
  serverId: number | string;
  save: boolean;
}

/**
 * Saves a message for later, or removes it from the saved ones. Resolves to true when the server has made the change.
 */
export const toggleSavedAsync =
  ({ roomId: room, serverId: message, save }: SaveRequest): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    const roomId = numberOrNull(room);
    const serverId = numberOrNull(message);
    // Without valid numeric IDs nothing is sent and no error is shown.
    if (roomId === null || serverId === null) return false;
    // The method is called without its object, so neither of the two may rely on `this`.
    const change = save ? chatService.saveMessage : chatService.unsaveMessage;
    return dispatch(
      runSavedOperation({
        tag: '[saved/toggle]',
        busy: busyKey('message', serverId),
        ask: (token) => change(token, roomId, serverId),
        onDone: (response) => {
          // The server's answer takes precedence over the request. If the user saves a message and
          // the response says `saved: false`, the message is treated as removed. The requested
          // value counts only if the response has no such field.
          const saved = typeof response?.saved === 'boolean' ? response.saved : save;
          dispatch(patchSavedCopies({ roomId, serverId, saved }));
          // A removed row can be taken out locally. The row of a newly saved message has to come
          // from the server, so the list is loaded again.
          dispatch(saved ? refreshSaved() : changeLists(actions.savedMessageRemoved(serverId)));
          showToast(saved ? 'chat_saved_for_later_done' : 'chat_removed_from_saved_done', 'success');
        },
      }),
    );
  };

async function removeSaved(token: Token, { roomId, messageId }: SavedRow): Promise<void> {
  try {
    // Needs just the message ID, so it also works for emptied rows, whose `roomId` is null. Such
    // rows can't use the request for older servers, and their error is passed on.
    await chatService.removeSavedMessage(token, messageId);
  } catch (failure) {
    // Older servers don't support `removeSavedMessage`. They need `unsaveMessage`, which also sends the room ID.
    if (!roomId || !isUnknownPath(failure)) throw failure;
    await chatService.unsaveMessage(token, roomId, messageId);
  }
}

export const removeSavedRowAsync =
  (row: SavedRow): AppThunk<Promise<boolean>> =>
  (dispatch) =>
    dispatch(
      runSavedOperation({
        tag: '[saved/remove]',
        busy: busyKey('saved', row.id),
        // The token comes in with each attempt, because `runSavedOperation` reads it from the
        // state again whenever it repeats the request.
        ask: (token) => removeSaved(token, row),
        isDeletion: true,
        onDone: () => {
          dispatch(changeLists(actions.savedMessageRemoved(row.messageId)));
          dispatch(patchSavedCopies({ roomId: row.roomId, serverId: row.messageId, saved: false }));
        },
      }),
    );

export const openSavedRow =
  ({ available, roomId, messageId }: SavedRow): AppThunk<Promise<void>> =>
  async (dispatch) => {
    // A row whose message is gone has no room to open, so a click on it does nothing.
    if (available) await dispatch(openMessageInRoom({ roomId, messageId }));
  };
