import { setProgress, updateChat } from '../../chats/lifecycle/chatUpdates';
import { chatActionTypes } from '../../chats/store/chatActionTypes';
import { findLoadedMessageKey } from '../../chats/store/messageKeys';
import { updateChatHistoryIndexDb } from '../../foundation/database/historyCacheWriters';
import { findMessageKeyByServerId } from '../../foundation/messageText/findMessageKeyByServerId';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { toChatId } from '../../foundation/utils/chatIds';
import { isOvertaken } from '../../realtime/messages/messageOrder';
import { whileSignedIn } from '../../realtime/session/sessionLife';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { mergeHistoryPage } from './mergeHistoryPage';
import { type HistoryPage, type PageRequest, readHistoryPage } from './readHistoryPage';
import { completeUpTo, currentMessages, hasMissedArrival, historyFailed, showHistory, shownRange } from './showHistory';

/** Where the wanted page lies: it joins the loaded messages, or takes their place. */
type Place = 'newest' | 'around' | 'older' | 'newer';

interface HistoryLoad {
  chatId: string;
  place: Place;
  aroundServerId?: number;
  /** The key of a message to bring into view, or its beginning. */
  notificationId?: string;
  markRead?: boolean;
  showLoader?: boolean;
  /** The load serves a message that is sent again: its chat need not be open, and a failure shows with the message. */
  isResendingMsgs?: boolean;
  quiet?: boolean;
}

/** Null when there is nothing to start from. */
function requestOf({ place, aroundServerId, markRead }: HistoryLoad, state: RootState, chat: Chat): PageRequest | null {
  const { lowest, highest } = shownRange(state, chat);
  switch (place) {
    case 'newest':
      return { markRead };
    case 'around':
      return { markRead, aroundId: aroundServerId };
    case 'older':
      return highest > 0 ? { markRead, beforeId: lowest } : null;
    case 'newer':
      return highest > 0 ? { markRead, afterId: highest } : { markRead };
  }
}

/** Whether older and newer messages than the loaded ones remain. */
function endsOf(place: Place, { hasMore, to }: HistoryPage, chat: Chat): Partial<Chat> {
  switch (place) {
    case 'newest':
      return { isTopScroll: hasMore, isBottomScroll: false };
    case 'around':
      // No server tells it of both sides.
      return { isTopScroll: true, isBottomScroll: isOvertaken(chat, { serverId: to }) };
    case 'older':
      return { isTopScroll: hasMore };
    case 'newer':
      return { isBottomScroll: hasMore };
  }
}

/** The message that the person was looking at, or came for. */
function keyInView(
  place: Place,
  load: HistoryLoad,
  page: readonly Message[],
  shown: readonly string[],
  order: string[],
) {
  const wanted = findLoadedMessageKey(order, load.notificationId);
  if (wanted) return wanted;
  if (place === 'around') return page.find(({ serverId }) => serverId === load.aroundServerId)?.id;
  if (place === 'older') return page.at(-1)?.id;
  return (place === 'newer' ? shown : order).at(-1);
}

const takePage =
  (load: HistoryLoad, { beforeId, afterId }: PageRequest, page: HistoryPage, asked: RootState): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const { chatId } = load;
    const chat = state.chats.byId.get(chatId);
    if (!chat) return;
    const place = page.isNewest ? 'newest' : load.place;
    const joint = beforeId ?? afterId;
    // Another page has taken the place of the messages that this one was to join.
    if (joint && !page.isNewest && !findMessageKeyByServerId(state, chatId, joint)) return;
    const { messageIds: shown } = chat;
    const messages = currentMessages(page.messages, asked, state);
    const joins = place === 'older' || place === 'newer';
    const kept = { older: joins, newer: place !== 'around' };
    const stretch = { messages, from: page.from, to: completeUpTo(page, chatId, asked) };
    const order = mergeHistoryPage(shown, stretch, state.messages.byId, kept);
    dispatch(
      showHistory(chatId, messages, order, {
        ...endsOf(place, page, chat),
        messageIdInView: keyInView(place, load, messages, shown, order),
        ...(page.isNewest && { isDirty: false }),
      }),
    );
    if (page.isNewest) dispatch(updateChatHistoryIndexDb(chatId, messages));
  };

const readPage =
  (load: HistoryLoad): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const asked = getState();
    const { chatId, place } = load;
    const chat = asked.chats.byId.get(chatId);
    const isOpen = asked.navigation.selectedChatId === chatId;
    if (!chat?.teamId || !(isOpen || load.isResendingMsgs)) return;
    const request = requestOf(isOpen ? load : { ...load, markRead: false }, asked, chat);
    if (!request) return;
    const stillSignedIn = whileSignedIn(getState);
    const page = await readHistoryPage(asked.auth.sessionId, chat, request);
    if (!stillSignedIn()) return;
    dispatch(takePage(load, request, page, asked));
    const isEnd = page.isNewest || (place === 'newer' && !page.hasMore);
    if (isEnd && hasMissedArrival(chatId, asked, getState())) {
      dispatch(updateChat({ id: chatId, isBottomScroll: true }));
      await dispatch(readPage({ ...load, place: 'newer' }));
    }
  };

/** A failure shows in the chat. */
export const loadHistory =
  (load: HistoryLoad): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { chatId, showLoader = true } = load;
    const stillSignedIn = whileSignedIn(getState);
    const setLoader = (isShow: boolean) =>
      showLoader && dispatch({ type: chatActionTypes.CHAT_HISTORY_SHOW_LOADER, isShow });
    dispatch(setProgress(true));
    setLoader(true);
    try {
      await dispatch(readPage(load));
    } catch (failure) {
      if (stillSignedIn()) dispatch(historyFailed(chatId, failure, load.quiet || load.isResendingMsgs));
    } finally {
      if (stillSignedIn()) {
        setLoader(false);
        dispatch(setProgress(false));
      }
    }
  };

type HistoryOptions = Partial<Omit<HistoryLoad, 'chatId' | 'place'>> & {
  /** The room of a group chat, or the other person of a direct one. */
  id: string | number;
  isGroupChat?: boolean;
};

/** Loads a chat's newest messages in place of what it shows, or those around one of them. */
export const getHistoryDataAsync = ({ id, isGroupChat = false, ...options }: HistoryOptions) =>
  loadHistory({ ...options, chatId: toChatId(id, isGroupChat), place: options.aroundServerId ? 'around' : 'newest' });

const loadOpenChat =
  (load: Omit<HistoryLoad, 'chatId'>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const chatId = getState().navigation.selectedChatId;
    if (chatId) await dispatch(loadHistory({ ...load, chatId }));
  };

/** Goes on loading where the loaded messages end: above, or with `downside` below. */
export const loadMoreHistoryDataAsync = (downside = false) => loadOpenChat({ place: downside ? 'newer' : 'older' });

export const refreshChatHistory = ({ showLoader = true } = {}) => loadOpenChat({ place: 'newest', showLoader });
