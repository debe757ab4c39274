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

/** A message that changes all the time must not keep the rest from being read. */
const MOST_REPEATS = 5;
/** Whoever writes changes messages all the time: from the second repetition on, each waits for so much longer. */
const REPEAT_AFTER_MS = 1000;

/** How often in a row each chat could not be read. */
const failures = new Map<string, number>();
/** The chats that are being read again, each with what was asked for since that began. */
const rereadings = new Map<string, { run: Promise<void>; next: PageRequest | null }>();
atSessionEnd(() => {
  failures.clear();
  rereadings.clear();
});

/** The page above the one that was just read, as far up as messages are loaded. */
function nextRequest(state: RootState, chatId: string, { page, isShown }: PageOutcome): PageRequest | null {
  const chat = state.chats.byId.get(chatId);
  const { lowest, highest } = chat ? shownRange(state, chat) : { lowest: 0, highest: 0 };
  if (!isShown) return page.isNewest && highest > 0 ? { beforeId: highest + 1 } : null;
  return page.from > lowest ? { beforeId: page.from } : null;
}

/** `isToBeginAnew` tells that all of it will be read once more anyway. */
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
          // More than a page lies between: the person goes on from where they are, and is told of what came.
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

/** Of two places to begin at, the one further down. Without an id it is the newest page. */
function lowerOf(one: PageRequest | null, { beforeId }: PageRequest): PageRequest {
  if (!one) return { beforeId };
  return one.beforeId && beforeId ? { beforeId: Math.max(one.beforeId, beforeId) } : {};
}

/**
 * Reads the loaded messages of a chat again, from the newest up, and leaves the person where they are. One run at a time:
 * what is asked for meanwhile is served by one more. A failure is let out, and leaves the chat to be read again.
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
 * A room's settings have changed, and with them what its messages allow. The person stays where they read. A chat that isn't
 * loaded is read when it is opened.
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
 * The open chat shows nothing new while it can't be read: it is read again by itself, until that goes well. One that the
 * server refuses waits for the person, or for the connection's next return.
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
      // A chat that isn't open is read when it is opened.
      if (isFailed && getState().navigation.selectedChatId === chatId) dispatch(rereadHistory(chatId)).catch(() => {});
    });
  };

/** Events about a room may have been missed until now. What is loaded of it is read again, at once if the chat is open. */
export const rereadAfterSilence =
  (roomId: string | number): AppThunk =>
  (dispatch, getState) => {
    noteLostEvents(roomId);
    const chat = findChatByRoomId(getState(), roomId);
    if (!chat || chat.isDirty) return;
    if (getState().navigation.selectedChatId === chat.id) dispatch(rereadHistory(chat.id)).catch(() => {});
    else dispatch(updateChat({ id: chat.id, isDirty: true }));
  };
