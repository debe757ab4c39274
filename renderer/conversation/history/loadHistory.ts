import { setProgress, updateChat } from '../../chats/lifecycle/chatUpdates';
import { chatActionTypes } from '../../chats/store/chatActionTypes';
import { findLoadedMessageKey } from '../../chats/store/messageKeys';
import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { toChatId } from '../../foundation/utils/chatIds';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { historyFailed } from './historyFailed';
import type { PageRequest } from './loadHistoryPage';
import { loadPageIntoChat, type PageOutcome, shownRange } from './loadPageIntoChat';
import { reloadHistory, reloadHistoryLater } from './reloadHistory';

/** "older" and "newer" pages of messages are added to the loaded ones. "newest" and "around" pages can replace them. */
type Place = 'newest' | 'around' | 'older' | 'newer';

interface HistoryLoad {
  chatId: string;
  place: Place;
  aroundServerId?: number;
  /** Key of the message to which the list scrolls. The server ID at the end of the key may be missing. */
  notificationId?: string;
  showLoader?: boolean;
  /** True when a failed message is being sent again. The chat is then loaded even if it isn't open. */
  isResendingMsgs?: boolean;
  quiet?: boolean;
}

/** Returns which page to request. Null when older messages are wanted, but no loaded message has a server ID. */
function requestOf({ place, aroundServerId }: HistoryLoad, state: RootState, chat: Chat): PageRequest | null {
  const { lowest, highest } = shownRange(state, chat);
  switch (place) {
    case 'newest':
      return {};
    case 'around':
      return { aroundId: aroundServerId };
    case 'older':
      return highest > 0 ? { beforeId: lowest } : null;
    case 'newer':
      return highest > 0 ? { afterId: highest } : {};
  }
}

/** Returns the key of the message to which the list scrolls after loading. */
const keyInViewOf =
  ({ place, notificationId, aroundServerId }: HistoryLoad, before: Chat) =>
  (shown: readonly string[], page: readonly Message[]) => {
    const wanted = findLoadedMessageKey(shown, notificationId);
    if (wanted) return wanted;
    if (place === 'around') return page.find(({ serverId }) => serverId === aroundServerId)?.id;
    if (place === 'older') return page.at(-1)?.id;
    return (place === 'newer' ? before.messageIds : shown).at(-1);
  };

/** Returns which messages must be loaded again: all of them, only those above the new page, or none. */
function staleAfter({ page, isOutdated }: PageOutcome, before: Chat, state: RootState): PageRequest | null {
  const chat = state.chats.byId.get(before.id);
  if (isOutdated || chat?.isDirty) return {};
  const isLoadedAbove = chat && page.from > shownRange(state, chat).lowest;
  return before.isDirty && isLoadedAbove ? { beforeId: page.from } : null;
}

const loadPage =
  (load: HistoryLoad): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const asked = getState();
    const { chatId, place } = load;
    const chat = asked.chats.byId.get(chatId);
    const isWanted = asked.navigation.selectedChatId === chatId || load.isResendingMsgs;
    const request = chat && isWanted && requestOf(load, asked, chat);
    if (!request) return;
    const replaces = place === 'newest' || place === 'around';
    const laying = { replaces, wanted: request.aroundId, keyInView: keyInViewOf(load, chat) };
    const outcome = await dispatch(loadPageIntoChat(chatId, request, laying));
    if (!outcome) return;
    if (outcome.isShown) {
      const stale = staleAfter(outcome, chat, getState());
      if (stale) dispatch(reloadHistory(chatId, stale)).catch(() => {});
      return;
    }
    if (place === 'around') {
      // The message to which the user wants to jump was deleted, so the chat keeps its loaded messages. If these are
      // outdated, loads the newest page.
      if (getState().chats.byId.get(chatId)?.isDirty) await dispatch(loadPage({ ...load, place: 'newest' }));
      return;
    }
    // The page was ignored, because it doesn't continue the loaded messages. If the loaded message next to it was
    // deleted during the request, requests a page that continues the others.
    const joint = messageAddress({ teamId: chat.teamId, serverId: request.beforeId ?? request.afterId });
    if (getState().messages.deleted.has(joint)) await dispatch(loadPage(load));
  };

/**
 * Loads a page of a chat's messages. Resolves to false when this fails, and shows the error in the chat. With `quiet`
 * or `isResendingMsgs`, the error is only logged.
 */
export const loadHistory =
  (load: HistoryLoad): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { chatId, place, showLoader = true } = load;
    const stillSignedIn = whileSignedIn(getState);
    const setLoader = (isShow: boolean) =>
      showLoader && dispatch({ type: chatActionTypes.CHAT_HISTORY_SHOW_LOADER, isShow, chatId });
    dispatch(setProgress(true, chatId));
    setLoader(true);
    try {
      await dispatch(loadPage(load));
      return true;
    } catch (failure) {
      if (stillSignedIn()) {
        if (place === 'newest') dispatch(updateChat({ id: chatId, isDirty: true }));
        dispatch(historyFailed(chatId, failure, load.quiet || load.isResendingMsgs));
        dispatch(reloadHistoryLater(chatId, failure));
      }
      return false;
    } finally {
      if (stillSignedIn()) {
        setLoader(false);
        dispatch(setProgress(false, chatId));
      }
    }
  };

type HistoryOptions = Partial<Omit<HistoryLoad, 'chatId' | 'place'>> & {
  /** The room ID of a group chat, or the user ID of the other person in a direct chat. */
  id: string | number;
  isGroupChat?: boolean;
};

/** Loads the newest messages of a chat, or those around `aroundServerId`. */
export const getHistoryDataAsync = ({ id, isGroupChat = false, ...options }: HistoryOptions) =>
  loadHistory({ ...options, chatId: toChatId(id, isGroupChat), place: options.aroundServerId ? 'around' : 'newest' });

const loadOpenChat =
  (load: Omit<HistoryLoad, 'chatId'>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const chatId = getState().navigation.selectedChatId;
    if (chatId) await dispatch(loadHistory({ ...load, chatId }));
  };

/** Loads older messages of the open chat, or newer ones with `downside`. */
export const loadMoreHistoryDataAsync = (downside = false) => loadOpenChat({ place: downside ? 'newer' : 'older' });

export const refreshChatHistory = () => loadOpenChat({ place: 'newest' });
