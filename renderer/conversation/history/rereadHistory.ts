import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { atSessionEnd, startSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { retryAfterMsOf } from '../../server/transport/rateLimit';
import { noteLostEvents } from '../store/readingOrder';
import type { PageRequest } from './readHistoryPage';
import { joinedKeys, type PageOutcome, shownRange, takeHistoryPage } from './takeHistoryPage';

/** A message that changes all the time must not keep the rest from being read. */
const MOST_REPEATS = 5;

/** How often in a row each chat could not be read. */
const failures = new Map<string, number>();
atSessionEnd(() => failures.clear());

/** The page above the one that was just read, as far up as messages are loaded. */
function nextRequest(state: RootState, chatId: string, { page, isShown }: PageOutcome): PageRequest | null {
  const chat = state.chats.byId.get(chatId);
  const { lowest, highest } = chat ? shownRange(state, chat) : { lowest: 0, highest: 0 };
  if (!isShown) return page.isNewest && highest > 0 ? { beforeId: highest + 1 } : null;
  return page.from > lowest ? { beforeId: page.from } : null;
}

/**
 * Reads the loaded messages of a chat again, from the newest up, and leaves the person where they are. A failure is let
 * out, and leaves the chat to be read again.
 */
export const rereadHistory =
  (chatId: string, start: PageRequest = {}): AppThunk<Promise<void>> =>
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
        repeats = outcome.isOutdated ? repeats + 1 : 0;
        const isRepeated = repeats > 0 && repeats <= MOST_REPEATS;
        if (!isRepeated) request = nextRequest(getState(), chatId, outcome);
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

/**
 * A room's settings have changed, and with them what its messages allow. The person stays where they read. A chat that isn't
 * loaded is read when it is opened.
 */
export const rereadChangedRoom =
  (roomId: string | number): AppThunk =>
  (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), roomId);
    const isLoaded = chat?.isDirty === false || chat?.id === getState().navigation.selectedChatId;
    if (chat && isLoaded) dispatch(rereadHistory(chat.id)).catch(() => {});
  };

/** The open chat shows nothing new while it can't be read: it is read again by itself, until that goes well. */
export const rereadLater =
  (chatId: string, failure: unknown): AppThunk =>
  (dispatch, getState) => {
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
