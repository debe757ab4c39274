import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { atSessionEnd, pauseInSession, startSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { isMissingOrForbidden } from '../../server/isMissingOrForbidden';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { retryAfterMsOf } from '../../server/transport/rateLimit';
import { recordLostEvents } from '../store/messageLoadOrder';
import type { PageRequest } from './loadHistoryPage';
import { joinedKeys, loadPageIntoChat, type PageOutcome, shownRange } from './loadPageIntoChat';

/** Maximum number of times that a page is loaded again because its messages have changed during the request. */
const MOST_REPEATS = 5;
/** Milliseconds. Each further reload of a page waits this much longer, because its messages may still be changing. */
const REPEAT_AFTER_MS = 1000;

/** Number of failed loads of a chat since its last successful reload. Keyed by chat ID. */
const failures = new Map<string, number>();
/** The reload that is now running for a chat, and the request that must follow it. Keyed by chat ID. */
const reloads = new Map<string, { run: Promise<void>; next: PageRequest | null }>();
atSessionEnd(() => {
  failures.clear();
  reloads.clear();
});

/** Returns the request for the next older page. Null when all loaded messages have been loaded again. */
function nextRequest(state: RootState, chatId: string, { page, isShown }: PageOutcome): PageRequest | null {
  const chat = state.chats.byId.get(chatId);
  const { lowest, highest } = chat ? shownRange(state, chat) : { lowest: 0, highest: 0 };
  if (!isShown) return page.isNewest && highest > 0 ? { beforeId: highest + 1 } : null;
  return page.from > lowest ? { beforeId: page.from } : null;
}

/**
 * Reloads the messages of a chat page by page, newest first. Stops at an outdated page if `isToBeginAnew` returns true,
 * because a complete reload then follows.
 */
const reloadFrom =
  (chatId: string, start: PageRequest, isToBeginAnew: () => boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    let request: PageRequest | null = start;
    let repeats = 0;
    try {
      while (request) {
        const outcome: PageOutcome | null = await dispatch(loadPageIntoChat(chatId, request));
        if (!outcome) return;
        if (!outcome.isShown && outcome.page.isNewest) {
          // So many messages are new that the newest page doesn't continue the loaded ones. The loaded messages stay,
          // and the user can load the new ones by scrolling down.
          const chat = getState().chats.byId.get(chatId);
          const joined = chat && { messageIds: joinedKeys(getState(), chat), looseFrom: undefined };
          const news = outcome.page.hasNews || chat?.looseFrom ? { isShowNewMessageText: true } : {};
          dispatch(updateChat({ id: chatId, ...joined, ...news, isBottomScroll: true, isDirty: false }));
        }
        if (outcome.isOutdated && isToBeginAnew()) return;
        repeats = outcome.isOutdated ? repeats + 1 : 0;
        const isRepeated = repeats > 0 && repeats <= MOST_REPEATS;
        if (!isRepeated) request = nextRequest(getState(), chatId, outcome);
        else if (repeats > 1) await pauseInSession((repeats - 1) * REPEAT_AFTER_MS);
      }
      failures.delete(chatId);
    } catch (failure) {
      if (stillSignedIn()) {
        dispatch(updateChat({ id: chatId, isDirty: true }));
        dispatch(reloadHistoryLater(chatId, failure));
      }
      throw failure;
    }
  };

/**
 * Combines two reload requests into one that starts at the newer message, because all older pages follow anyway.
 * Without `beforeId`, a request starts at the newest message.
 */
function lowerOf(one: PageRequest | null, { beforeId }: PageRequest): PageRequest {
  if (!one) return { beforeId };
  return one.beforeId && beforeId ? { beforeId: Math.max(one.beforeId, beforeId) } : {};
}

/**
 * Reloads all loaded messages of a chat, newest first. The scroll position stays. A call during a reload causes another
 * reload afterwards. Rejects when loading fails.
 */
export const reloadHistory =
  (chatId: string, start: PageRequest = {}): AppThunk<Promise<void>> =>
  (dispatch) => {
    const running = reloads.get(chatId);
    if (running) {
      running.next = lowerOf(running.next, start);
      return running.run;
    }
    const own = { run: Promise.resolve(), next: start as PageRequest | null };
    reloads.set(chatId, own);
    const readAll = async () => {
      try {
        while (own.next) {
          const request = own.next;
          own.next = null;
          await dispatch(reloadFrom(chatId, request, () => own.next !== null && !own.next.beforeId));
        }
      } finally {
        if (reloads.get(chatId) === own) reloads.delete(chatId);
      }
    };
    own.run = readAll();
    return own.run;
  };

/**
 * Called when a room's settings or members have changed. This can also change messages, for example how many people
 * must confirm them. So loaded messages are loaded again.
 */
export const reloadHistoryAfterChange =
  (roomId: string | number): AppThunk =>
  (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), roomId);
    const isLoaded = chat?.isDirty === false || chat?.id === getState().navigation.selectedChatId;
    recordLostEvents(roomId);
    if (chat && isLoaded) dispatch(reloadHistory(chat.id)).catch(() => {});
  };

/**
 * Reloads a chat some time after a failed load, if the chat is then open. Does nothing if the server has refused the
 * request, because it would refuse a retry too.
 */
export const reloadHistoryLater =
  (chatId: string, failure: unknown): AppThunk =>
  (dispatch, getState) => {
    if (isRefused(failure) || isMissingOrForbidden(failure)) return;
    const count = (failures.get(chatId) ?? 0) + 1;
    failures.set(chatId, count);
    const wait = retryAfterMsOf(failure) ?? retryDelaySeconds(count) * 1000;
    startSessionTimer(`read ${chatId} again`, wait, () => {
      const chat = getState().chats.byId.get(chatId);
      const isFailed = chat?.isDirty || chat?.historyLoadError != null;
      // Only the open chat is reloaded. Other chats are reloaded when the user opens them.
      if (isFailed && getState().navigation.selectedChatId === chatId) dispatch(reloadHistory(chatId)).catch(() => {});
    });
  };

/**
 * Called when events of a room may have been lost. Reloads the room at once if it is open. Otherwise it is reloaded
 * when the user opens it.
 */
export const reloadHistoryAfterLoss =
  (roomId: string | number): AppThunk =>
  (dispatch, getState) => {
    recordLostEvents(roomId);
    const chat = findChatByRoomId(getState(), roomId);
    if (!chat || chat.isDirty) return;
    if (getState().navigation.selectedChatId === chat.id) dispatch(reloadHistory(chat.id)).catch(() => {});
    else dispatch(updateChat({ id: chat.id, isDirty: true }));
  };
