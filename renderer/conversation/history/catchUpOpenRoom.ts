import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { updateChatHistoryIndexDb } from '../../foundation/database/historyCacheWriters';
import { findMessageKeyByServerId } from '../../foundation/messageText/findMessageKeyByServerId';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { whileSignedIn } from '../../realtime/session/sessionLife';
import { mergeHistoryPage } from './mergeHistoryPage';
import { type HistoryPage, readHistoryPage } from './readHistoryPage';
import { completeUpTo, currentMessages, hasMissedArrival, historyFailed, showHistory, shownRange } from './showHistory';

function lowestShown(state: RootState, chatId: string): number {
  const chat = state.chats.byId.get(chatId);
  return chat ? shownRange(state, chat).lowest : Number.POSITIVE_INFINITY;
}

/** Lays a page over the loaded messages. False when some are missing between them. */
const layPage =
  (chatId: string, page: HistoryPage, asked: RootState): AppThunk<boolean> =>
  (dispatch, getState) => {
    const state = getState();
    const stored = state.messages.byId;
    const chat = state.chats.byId.get(chatId);
    if (!chat) return false;
    const { messageIds: shown } = chat;
    const messages = currentMessages(page.messages, asked, state);
    const hasOlder = lowestShown(state, chatId) < page.from;
    if (page.isNewest && hasOlder && !findMessageKeyByServerId(state, chatId, page.from)) {
      // The person goes on from where they are, and is told of the new messages.
      const connected = shown.filter((key) => (stored.get(key)?.serverId ?? 0) < page.from);
      dispatch(
        showHistory(chatId, [], connected, { isBottomScroll: true, isShowNewMessageText: true, isDirty: false }),
      );
      return false;
    }
    const stretch = { messages, from: page.from, to: completeUpTo(page, chatId, asked) };
    const order = mergeHistoryPage(shown, stretch, stored, { older: true, newer: true });
    const newest = { isBottomScroll: false, isDirty: false, catchUpLandedAt: Date.now() };
    dispatch(showHistory(chatId, messages, order, page.isNewest ? newest : {}));
    if (page.isNewest) dispatch(updateChatHistoryIndexDb(chatId, messages));
    return true;
  };

/**
 * Reads the messages of the open chat again, as far as they are loaded, and leaves the person where they are. A failure
 * is let out.
 */
export const rereadOpenRoom =
  (markRead = true): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const start = getState();
    const chatId = start.navigation.selectedChatId;
    const stillSignedIn = whileSignedIn(getState);
    let beforeId: number | undefined;
    let isLoadedAbove = true;
    while (isLoadedAbove) {
      const asked = getState();
      const chat = asked.chats.byId.get(chatId);
      if (!chat?.teamId) return;
      const request = beforeId ? { beforeId, markRead: false } : { markRead };
      const page = await readHistoryPage(asked.auth.sessionId, chat, request);
      if (!stillSignedIn() || !dispatch(layPage(chatId, page, asked))) return;
      beforeId = page.from;
      isLoadedAbove = Number.isFinite(beforeId) && lowestShown(getState(), chatId) < beforeId;
    }
    if (hasMissedArrival(chatId, start, getState())) await dispatch(rereadOpenRoom(markRead));
  };

export const catchUpOpenRoom =
  ({ markRead = true, quiet = false } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { selectedChatId } = getState().navigation;
    const stillSignedIn = whileSignedIn(getState);
    try {
      await dispatch(rereadOpenRoom(markRead));
    } catch (failure) {
      if (stillSignedIn()) dispatch(historyFailed(selectedChatId, failure, quiet));
    }
  };

/** For a lost connection. The failure is let out, since the reading is then repeated. */
export const catchUpAfterLoss =
  (markRead: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { selectedChatId } = getState().navigation;
    const stillSignedIn = whileSignedIn(getState);
    try {
      await dispatch(rereadOpenRoom(markRead));
    } catch (failure) {
      // What comes in from here on must not hide what is missing before it.
      if (stillSignedIn()) dispatch(updateChat({ id: selectedChatId, isBottomScroll: true }));
      throw failure;
    }
  };
