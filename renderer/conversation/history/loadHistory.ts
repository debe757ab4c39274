import { setProgress, updateChat } from '../../chats/lifecycle/chatUpdates';
import { chatActionTypes } from '../../chats/store/chatActionTypes';
import { findLoadedMessageKey } from '../../chats/store/messageKeys';
import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { toChatId } from '../../foundation/utils/chatIds';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { historyFailed } from './historyFailed';
import type { PageRequest } from './readHistoryPage';
import { rereadHistory, rereadLater } from './rereadHistory';
import { type PageOutcome, shownRange, takeHistoryPage } from './takeHistoryPage';

/** Where the wanted page lies: those two that go on from the loaded messages join them. */
type Place = 'newest' | 'around' | 'older' | 'newer';

interface HistoryLoad {
  chatId: string;
  place: Place;
  aroundServerId?: number;
  /** The key of a message to bring into view, or its beginning. */
  notificationId?: string;
  showLoader?: boolean;
  /** The load serves a message that is sent again: its chat need not be open, and a failure shows with the message. */
  isResendingMsgs?: boolean;
  quiet?: boolean;
}

/** Null when there is nothing to start from. */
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

/** The message that the person was looking at, or came for. */
const keyInViewOf =
  ({ place, notificationId, aroundServerId }: HistoryLoad, before: Chat) =>
  (shown: readonly string[], page: readonly Message[]) => {
    const wanted = findLoadedMessageKey(shown, notificationId);
    if (wanted) return wanted;
    if (place === 'around') return page.find(({ serverId }) => serverId === aroundServerId)?.id;
    if (place === 'older') return page.at(-1)?.id;
    return (place === 'newer' ? before.messageIds : shown).at(-1);
  };

/** What else has to be read again, now that the page is there: all that is loaded, or the rest of it. */
function staleAfter({ page, isOutdated }: PageOutcome, before: Chat, state: RootState): PageRequest | null {
  const chat = state.chats.byId.get(before.id);
  if (isOutdated || chat?.isDirty) return {};
  const isLoadedAbove = chat && page.from > shownRange(state, chat).lowest;
  return before.isDirty && isLoadedAbove ? { beforeId: page.from } : null;
}

const readPage =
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
    const outcome = await dispatch(takeHistoryPage(chatId, request, laying));
    if (!outcome) return;
    if (outcome.isShown) {
      const stale = staleAfter(outcome, chat, getState());
      if (stale) dispatch(rereadHistory(chatId, stale)).catch(() => {});
      return;
    }
    if (place === 'around') {
      // The message is gone: the person stays where they are, and sees the newest ones where nothing shows yet.
      if (getState().chats.byId.get(chatId)?.isDirty) await dispatch(readPage({ ...load, place: 'newest' }));
      return;
    }
    // The messages that the page was to join may have been replaced; or that one message was deleted, no more.
    const joint = messageAddress({ teamId: chat.teamId, serverId: request.beforeId ?? request.afterId });
    if (getState().messages.deleted.has(joint)) await dispatch(readPage(load));
  };

/** A failure shows in the chat; the promise then gives false. */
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
      await dispatch(readPage(load));
      return true;
    } catch (failure) {
      if (stillSignedIn()) {
        if (place === 'newest') dispatch(updateChat({ id: chatId, isDirty: true }));
        dispatch(historyFailed(chatId, failure, load.quiet || load.isResendingMsgs));
        dispatch(rereadLater(chatId, failure));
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
  /** The room of a group chat, or the other person of a direct one. */
  id: string | number;
  isGroupChat?: boolean;
};

/** Loads a chat's newest messages, or those around one of them. */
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

export const refreshChatHistory = () => loadOpenChat({ place: 'newest' });
