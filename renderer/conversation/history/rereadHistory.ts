import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { atSessionEnd, pauseInSession, startSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { isNotGiven } from '../../server/isNotGiven';
import { isRefused } from '../../server/lostAnswers/fateOf';
import { retryAfterMsOf } from '../../server/transport/rateLimit';
import { noteLostEvents } from '../store/readingOrder';
import type { PageRequest } from './readHistoryPage';
import { joinedKeys, type PageOutcome, shownRange, takeHistoryPage } from './takeHistoryPage';

/** Limits how often one page is loaded again, because its messages may keep changing. */
const MOST_REPEATS = 5;
/**
 * Milliseconds. Each repetition after the first waits this much longer, because messages can change as fast as the user
 * types.
 */
const REPEAT_AFTER_MS = 1000;

/** Keyed by chat: the number of failures in a row. */
const failures = new Map<string, number>();
/** Keyed by chat: the running reload, and the request that should follow it. */
const rereadings = new Map<string, { run: Promise<void>; next: PageRequest | null }>();
atSessionEnd(() => {
  failures.clear();
  rereadings.clear();
});

/** Returns the request for the page above the last one. Null when all loaded messages were read again. */
function nextRequest(state: RootState, chatId: string, { page, isShown }: PageOutcome): PageRequest | null {
  const chat = state.chats.byId.get(chatId);
  const { lowest, highest } = chat ? shownRange(state, chat) : { lowest: 0, highest: 0 };
  if (!isShown) return page.isNewest && highest > 0 ? { beforeId: highest + 1 } : null;
  return page.from > lowest ? { beforeId: page.from } : null;
}

/** `isToBeginAnew` returns true when everything will be loaded again anyway, so that this run can stop. */
const rereadFrom =
  (chatId: string, start: PageRequest, isToBeginAnew: () => boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    let request: PageRequest | null = start;
    let repeats = 0;
    try {
      while (request) {
        const outcome: PageOutcome | null = await dispatch(takeHistoryPage(chatId, request));
        if (!outcome) return;
        if (!outcome.isShown && outcome.page.isNewest) {
          // More than a page of messages was missed. The user keeps the old messages, sees a hint about new ones, and
          // loads them by scrolling down.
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
        dispatch(rereadLater(chatId, failure));
      }
      throw failure;
    }
  };

/** Returns the request that starts further down. One without an ID starts at the newest page. */
function lowerOf(one: PageRequest | null, { beforeId }: PageRequest): PageRequest {
  if (!one) return { beforeId };
  return one.beforeId && beforeId ? { beforeId: Math.max(one.beforeId, beforeId) } : {};
}

/**
 * Loads all loaded messages of a chat again, from the newest up, without moving the scroll position. Only one run at a
 * time is active for each chat, and calls during a run cause one more. After a failure, the promise rejects and the
 * chat stays marked as outdated.
 */
export const rereadHistory =
  (chatId: string, start: PageRequest = {}): AppThunk<Promise<void>> =>
  (dispatch) => {
    const running = rereadings.get(chatId);
    if (running) {
      running.next = lowerOf(running.next, start);
      return running.run;
    }
    const own = { run: Promise.resolve(), next: start as PageRequest | null };
    rereadings.set(chatId, own);
    const readAll = async () => {
      try {
        while (own.next) {
          const request = own.next;
          own.next = null;
          await dispatch(rereadFrom(chatId, request, () => own.next !== null && !own.next.beforeId));
        }
      } finally {
        if (rereadings.get(chatId) === own) rereadings.delete(chatId);
      }
    };
    own.run = readAll();
    return own.run;
  };

/**
 * Called when a room's settings have changed, because they affect what its messages allow. A chat that isn't loaded
 * needs nothing, because it is loaded when the user opens it.
 */
export const rereadChangedRoom =
  (roomId: string | number): AppThunk =>
  (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), roomId);
    const isLoaded = chat?.isDirty === false || chat?.id === getState().navigation.selectedChatId;
    noteLostEvents(roomId);
    if (chat && isLoaded) dispatch(rereadHistory(chat.id)).catch(() => {});
  };

/**
 * Schedules another attempt after a failure, as long as the chat is open. There is none when the server has rejected
 * the request. The user can then open the chat again, and a new push connection also reloads it.
 */
export const rereadLater =
  (chatId: string, failure: unknown): AppThunk =>
  (dispatch, getState) => {
    if (isRefused(failure) || isNotGiven(failure)) return;
    const count = (failures.get(chatId) ?? 0) + 1;
    failures.set(chatId, count);
    const wait = retryAfterMsOf(failure) ?? retryDelaySeconds(count) * 1000;
    startSessionTimer(`read ${chatId} again`, wait, () => {
      const chat = getState().chats.byId.get(chatId);
      const isFailed = chat?.isDirty || chat?.historyLoadError != null;
      // Other chats are loaded again when the user opens them.
      if (isFailed && getState().navigation.selectedChatId === chatId) dispatch(rereadHistory(chatId)).catch(() => {});
    });
  };

/**
 * Called when events about a room may have been lost. An open chat is reloaded at once, and any other when it is
 * opened.
 */
export const rereadAfterSilence =
  (roomId: string | number): AppThunk =>
  (dispatch, getState) => {
    noteLostEvents(roomId);
    const chat = findChatByRoomId(getState(), roomId);
    if (!chat || chat.isDirty) return;
    if (getState().navigation.selectedChatId === chat.id) dispatch(rereadHistory(chat.id)).catch(() => {});
    else dispatch(updateChat({ id: chat.id, isDirty: true }));
  };
