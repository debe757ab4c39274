import { log } from '../../../foundation/log/log';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import { showToast } from '../../../foundation/utils/showToast';
import { selectChatId } from '../../../navigation/selectChatId';
import { toDeletedRoomRow } from '../../../server/chatAdapters/channelRows';
import { describeFailure, toServerRefusal } from '../../../server/chatAdapters/failures';
import type { DeletedRoomRow } from '../../../server/chatAdapters/records';
import { eachOf } from '../../../server/chatAdapters/valueRules';
import { chatService } from '../../../server/chatService/chatService';
import { sendOrFind } from '../../../server/lostResponses/sendOrFind';
import { requireResponse } from '../../../server/requireResponse';
import { ingestRoom } from '../../rooms/ingestRoom';
import { findChatByRoomId } from '../../store/findChatByRoomId';
import { deletedRoomName } from '../../wording/deletedRoomLabels';
import { selectOpenChatView } from '../chatViewsSlice';
import { showChatView } from '../openChatViews';
import { type PageRequest, trackRequests } from '../shared/pagedList';
import { deletedRoomsActions as actions, DELETED_ROOMS_PAGE_SIZE, type DeletedRoomList } from './deletedRoomsSlice';

/** Unlike in most lists, the next page is used even if rows leave the list during its request. */
const startRequest = trackRequests(() => null);

/**
 * Returns the number of the next page to load. If rooms were restored since the last page was loaded, the following
 * rooms have moved up, so the same page may have to be loaded again.
 */
function nextPage({ page, removedSincePage }: DeletedRoomList): number {
  if (removedSincePage === 0) return page + 1;
  const listed = page * DELETED_ROOMS_PAGE_SIZE - removedSincePage;
  return Math.max(Math.floor(listed / DELETED_ROOMS_PAGE_SIZE) + 1, 1);
}

/**
 * Loads the settings, which say whether the user sees the deleted rooms of the whole company or only their own. Newer
 * servers say this in the list of deleted rooms.
 */
const learnScope = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  try {
    const response = await chatService.getSettings(getState().auth.sessionId);
    if (!stillSignedIn() || getState().deletedRooms.admin !== null) return;
    dispatch(actions.deletedRoomsAdminKnown(typeof response?.admin === 'boolean' ? response.admin : null));
  } catch (failure) {
    log.warn('[deletedRooms/admin]', describeFailure(failure));
  }
};

const takeTerms =
  (scope: unknown, windowDays: unknown): AppThunk =>
  (dispatch, getState) => {
    if (scope === 'company' || scope === 'own') dispatch(actions.deletedRoomsAdminKnown(scope === 'company'));
    else if (getState().deletedRooms.admin === null) void dispatch(learnScope());
    if (windowDays != null) dispatch(actions.deletedRoomsWindowKnown(Number(windowDays)));
  };

export const loadDeletedRooms =
  ({ more = false, quiet = false }: PageRequest = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const list = getState().deletedRooms;
    if (more && (list.loadingMore || !list.hasMore)) return;
    const page = more ? nextPage(list) : 1;
    const isCurrent = startRequest(getState, more);
    dispatch(actions.deletedRoomsLoadStarted({ more }));
    try {
      const response = requireResponse(await chatService.listDeletedRooms(getState().auth.sessionId, { page }));
      if (!isCurrent()) return;
      dispatch(takeTerms(response.scope, response.restore_window_days));
      const rows = eachOf(response.deleted_rooms, toDeletedRoomRow);
      const hasMore = Boolean(response.has_more);
      dispatch(actions.deletedRoomsLoaded({ rows, page: Number(response.page) || page, hasMore, more }));
      // This page was loaded again, because rooms have left the list. It may contain nothing new, so the next page is
      // loaded too.
      if (more && page <= list.page && hasMore) await dispatch(loadDeletedRooms({ more }));
    } catch (failure) {
      if (!isCurrent()) return;
      log.warn('[deletedRooms/load]', describeFailure(failure));
      dispatch(actions.deletedRoomsLoadFailed({ error: toServerRefusal(failure).message, more, quiet }));
    }
  };

/** Shows the recently deleted rooms. */
export const openRecentlyDeletedView = (): AppThunk<Promise<void>> => async (dispatch) => {
  dispatch(showChatView('deleted'));
  await dispatch(loadDeletedRooms());
};

export const refreshDeletedRoomsIfOpen = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  if (selectOpenChatView(getState()) === 'deleted') await dispatch(loadDeletedRooms({ quiet: true }));
};

/** Returns the ID of a restored room's chat. Null when the room can't be loaded. */
const restoredChatId =
  (roomId: number, stillSignedIn: () => boolean): AppThunk<Promise<string | null>> =>
  async (dispatch, getState) => {
    const find = () => findChatByRoomId(getState(), roomId)?.id ?? null;
    const known = find();
    if (known) return known;
    try {
      const room = await chatService.getRoom(getState().auth.sessionId, roomId);
      if (!stillSignedIn()) return null;
      return find() ?? (room ? dispatch(ingestRoom(room)) : null);
    } catch {
      log.info(`[deletedRooms/restore] the restored room is not readable here: ${roomId}`);
      return null;
    }
  };

const restoreRefused =
  (id: number, failure: unknown): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const { code, message } = toServerRefusal(failure);
    const error = message ?? translator.__('something_went_wrong');
    if (code === 'restore_window_passed') {
      dispatch(actions.restoreFinished({ id, removed: false }));
      await dispatch(loadDeletedRooms());
    }
    // The error is set last, because loading the list clears it.
    dispatch(actions.restoreFinished({ id, removed: code === 'room_not_found', error }));
  };

export const restoreDeletedRoomAsync =
  (row: DeletedRoomRow): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (getState().deletedRooms.restoringId !== null) return;
    const { id } = row;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(actions.restoreStarted(id));
    try {
      const token = getState().auth.sessionId;
      const response = await sendOrFind(
        async () => requireResponse(await chatService.restoreDeletedRoom(token, id)),
        async () => requireResponse(await chatService.getRoom(token, id)) && { restored: true },
      );
      if (!stillSignedIn()) return;
      if (response.restored === false) {
        const error = translator.__('something_went_wrong');
        dispatch(actions.restoreFinished({ id, removed: false, error }));
        return;
      }
      dispatch(actions.restoreFinished({ id, removed: true }));
      const chatId = await dispatch(restoredChatId(id, stillSignedIn));
      if (!stillSignedIn()) return;
      const action = chatId ? { label: 'chat_open', onClick: () => dispatch(selectChatId(chatId)) } : undefined;
      showToast(fillTemplate('chat_conversation_restored', { name: deletedRoomName(row) }), 'success', { action });
    } catch (failure) {
      log.warn('[deletedRooms/restore]', describeFailure(failure));
      if (stillSignedIn()) await dispatch(restoreRefused(id, failure));
    }
  };
