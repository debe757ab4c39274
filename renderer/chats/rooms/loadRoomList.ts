import { isWithin } from '../../../common/isWithin';
import {
  selectBootstrapSettled,
  selectChatAppAccessible,
  selectRememberedBootstrap,
} from '../../bootstrap/bootstrapSelectors';
import { hydrateDesktopBootstrap } from '../../bootstrap/hydrateDesktopBootstrap';
import { channelsActions } from '../../channels/channelsSlice';
import { log } from '../../foundation/log/log';
import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import { atSessionEnd, startSessionTimer, stopSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { syncPresenceSubscriptions } from '../../realtime/presence/presenceSubscriptions';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { retryAfterMsOf } from '../../server/transport/rateLimit';
import { setChatsAreDirty, setIsChatsListInProgress } from '../lifecycle/chatUpdates';
import { loadRoomGroups } from '../roomGroups/roomGroupThunks';
import { finishRoomList, type RoomListRun, storeRoomPage } from './roomListRun';
import { type RoomRow, toRoomRows } from './roomRows';

/** Rooms on the first page, enough to fill the window. For a chat list with more chats, `LONG_PAGE` is used. */
const SHORT_PAGE = 30;
const LONG_PAGE = 100;
const MOST_ROOMS = 1500;
const RETRY = 'roomList';
/**
 * Minimum number of milliseconds between two loads of the whole room list when the user returns to the app. In between,
 * only the first page is loaded.
 */
const WHOLE_EVERY_MS = 900_000;

let newestRun = 0;
/**
 * Sequence number of the latest room list load whose first page has arrived. Responses to earlier loads are ignored.
 */
let newestShown = 0;
/** Time at which the whole room list was last loaded. */
let wholeAt = Number.NEGATIVE_INFINITY;
atSessionEnd(() => {
  wholeAt = Number.NEGATIVE_INFINITY;
});

interface RoomPage {
  rows: RoomRow[];
  /** Null when the response doesn't contain the number of pages. */
  totalPages: number | null;
  perPage: number;
}

const loadRoomPage =
  (page: number, perPage: number): AppThunk<Promise<RoomPage>> =>
  async (_dispatch, getState) => {
    const response = await chatService.listRooms(getState().auth.sessionId, { page, perPage, includeNoteToSelf: true });
    const rows = toRoomRows(response);
    if (!response || !rows) throw new Error('room list: no response');
    const { total_pages: total, per_page: given } = response.meta ?? {};
    return { rows, totalPages: total && total > 0 ? total : null, perPage: given || perPage };
  };

/** Loads the rest of the room list, in pages of `LONG_PAGE` rooms. */
const loadRemainingRoomPages =
  (run: RoomListRun, firstPage: number): AppThunk<Promise<void>> =>
  async (dispatch) => {
    dispatch(channelsActions.roomListLoading(true));
    try {
      for (let page = firstPage; run.isLatest(); page += 1) {
        const asked = nextRequestNumber();
        const { rows, totalPages, perPage } = await dispatch(loadRoomPage(page, LONG_PAGE));
        if (!run.isLatest()) return;
        dispatch(storeRoomPage(run, rows, asked));
        dispatch(channelsActions.roomListPaged({ page, totalPages }));
        const isLast = rows.length === 0 || !totalPages || page >= totalPages;
        if (isLast || page * perPage >= MOST_ROOMS) {
          wholeAt = Date.now();
          await dispatch(finishRoomList(run, isLast && totalPages !== null));
          return;
        }
      }
    } catch (failure) {
      if (run.isLatest()) throw failure;
    } finally {
      if (run.isLatest()) dispatch(channelsActions.roomListLoading(false));
    }
  };

/**
 * Returns whether the user has access to chats. `confirmed` always waits for the server. `now` doesn't wait if the
 * settings that are saved on this device already allow chats.
 */
const hasChat = (): AppThunk<Promise<{ now: boolean; confirmed: Promise<boolean> }>> => async (dispatch, getState) => {
  const isAccessible = () => selectChatAppAccessible(getState());
  if (selectBootstrapSettled(getState())) return { now: isAccessible(), confirmed: Promise.resolve(isAccessible()) };
  const confirmed = dispatch(hydrateDesktopBootstrap()).then(isAccessible);
  const isRemembered = selectRememberedBootstrap(getState()) !== null && isAccessible();
  return { now: isRemembered || (await confirmed), confirmed };
};

const nothingMore = async () => {};

/**
 * Loads the first page of the user's rooms, and returns a function that loads the other pages. With `isBrief`, the
 * other pages are skipped if they were loaded less than `WHOLE_EVERY_MS` ago.
 */
const loadRoomList =
  (isBrief = false): AppThunk<Promise<() => Promise<void>>> =>
  async (dispatch, getState) => {
    stopSessionTimer(RETRY);
    const stillSignedIn = whileSignedIn(getState);
    // At startup, the user ID is known slightly later than the session. No rooms are loaded until both are known.
    if (!stillSignedIn() || !getState().auth.currentUserId) return nothingMore;
    newestRun += 1;
    const number = newestRun;
    const isLatest = () => number === newestRun && stillSignedIn();
    const { byId, openChatIds, pinnedChatIds } = getState().chats;
    let isLoaded = false;
    dispatch(setIsChatsListInProgress(true));
    dispatch(channelsActions.roomListFirstPageStarted());
    try {
      const chat = await dispatch(hasChat());
      if (!chat.now) {
        log.info('[chat panel] no Chat for this person — room list not fetched');
        return nothingMore;
      }
      void dispatch(loadRoomGroups());
      const asked = nextRequestNumber();
      const perPage = openChatIds.length + pinnedChatIds.length > SHORT_PAGE ? LONG_PAGE : SHORT_PAGE;
      const { rows, totalPages } = await dispatch(loadRoomPage(1, perPage));
      if (!(await chat.confirmed)) {
        log.info('[chat panel] no Chat for this person — room list read dropped');
        return nothingMore;
      }
      if (!stillSignedIn() || number < newestShown) return nothingMore;

      newestShown = number;
      const run: RoomListRun = { asked, before: byId, placed: new Set(), isLatest };
      dispatch(storeRoomPage(run, rows, asked));
      dispatch(setChatsAreDirty(false));
      // A server that sends `default_notify_level` is new enough to report changes of the user's own status, so the
      // client doesn't have to poll for them.
      const pushesStatus = rows.some(({ room }) => 'default_notify_level' in room);
      if (pushesStatus) dispatch({ type: 'status/ownStatusEventsAvailable' });
      isLoaded = true;
      dispatch(channelsActions.roomListPaged({ page: 1, totalPages }));
      if (!totalPages || totalPages === 1) return () => dispatch(finishRoomList(run, totalPages !== null));
      if (isBrief && isWithin(WHOLE_EVERY_MS, wholeAt)) {
        dispatch(channelsActions.roomListPaged({ page: totalPages, totalPages }));
        return () => dispatch(finishRoomList(run, false));
      }
      dispatch(syncPresenceSubscriptions());
      return () => dispatch(loadRemainingRoomPages(run, perPage === LONG_PAGE ? 2 : 1));
    } catch (failure) {
      // If a newer load of the room list has started, this failure is ignored.
      if (!isLatest()) return nothingMore;
      dispatch(channelsActions.roomListFirstPageFailed(toServerRefusal(failure).message));
      dispatch(handleCommonErr(failure, '[chat panel action loadChatNavigationPanelDataAsyncTarnis]'));
      throw failure;
    } finally {
      if (stillSignedIn()) {
        dispatch(channelsActions.roomListFirstPageSettled({ read: isLoaded }));
        if (isLatest()) dispatch(setIsChatsListInProgress(false));
      }
    }
  };

/** Loads the whole room list. Rejects when a request fails. */
export const loadWholeRoomList = (): AppThunk<Promise<void>> => async (dispatch) => {
  const loadOthers = await dispatch(loadRoomList());
  await loadOthers();
};

/** Loads the room list, and retries until it is complete. Resolves when the first page has arrived or failed. */
export const loadChatNavigationPanelDataAsync =
  (failures = 0, isBrief = false): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const tryLater = (failure: unknown) => {
      log.error('[ChatPanel/history]', failure);
      if (!stillSignedIn()) return;
      wholeAt = Number.NEGATIVE_INFINITY;
      const count = failures + 1;
      const seconds = Math.max(retryDelaySeconds(count), (retryAfterMsOf(failure) ?? 0) / 1000);
      const line = `retry count ${count} time after ${seconds}s`;
      log.info(`[chatPanel actions loadChatNavigationPanelDataAsyncTarnis] ${line}`);
      startSessionTimer(RETRY, seconds * 1000, () => dispatch(loadChatNavigationPanelDataAsync(count)));
    };
    try {
      const loadOthers = await dispatch(loadRoomList(isBrief));
      loadOthers().catch(tryLater);
    } catch (failure) {
      tryLater(failure);
    }
  };

/**
 * Called when the user returns to the app. Chats may have been muted or pinned on another device, and no event reports
 * this.
 */
export const refreshOnReturn = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { chats, channels } = getState();
  if (chats.isChatsListInProgress || channels.roomList.loading) return;
  await dispatch(loadChatNavigationPanelDataAsync(0, true));
};

/**
 * Loads the room list again. `enableSpinner` shows a spinner during the load. `failures` is the number of earlier loads
 * that have failed: the more there were, the later the next retry.
 */
export const refreshChats =
  ({ enableSpinner = false, failures = 0 } = {}): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (enableSpinner) dispatch({ type: 'SHOW_LOADER_IN_CHAT_NAVIGATION' });
    await dispatch(loadChatNavigationPanelDataAsync(failures));
    if (enableSpinner) dispatch({ type: 'HIDE_LOADER_IN_CHAT_NAVIGATION' });
  };
