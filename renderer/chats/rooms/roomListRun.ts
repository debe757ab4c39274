import { opensAtEnd } from '../../conversation/list/savedScrollPositions';
import { newestLoadedServerId } from '../../conversation/reading/hasNewest';
import { flushAllReads } from '../../conversation/reading/readMarking';
import { followUnreadCount } from '../../conversation/reading/unreadMarks';
import { log } from '../../foundation/log/log';
import { nextRequestNumber, type RequestNumber } from '../../foundation/session/ChangeLog';
import type { AppThunk } from '../../foundation/store/store';
import type { Table } from '../../foundation/store/Table';
import { isReadingRoom } from '../../notifications/notificationState';
import { setUnreadChatsCountAndBadge } from '../../notifications/unreadBadge';
import { isOvertaken } from '../../realtime/messages/messageOrder';
import { syncPresenceSubscriptions } from '../../realtime/presence/presenceSubscriptions';
import { isRoomClosed, loadMissedChanges, refreshRoom, rereadRoomListFields } from '../../realtime/rooms/refreshRoom';
import { roomDeleted } from '../../realtime/rooms/roomEvents';
import { describeFailure } from '../../server/chatAdapters/failures';
import type { Chat } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import type { Token } from '../../server/chatService/serviceAnswers';
import { requireResponse } from '../../server/requireResponse';
import { addChats, addPinnedList, setOpenedList } from '../lifecycle/chatUpdates';
import { roomOfChat } from '../lifecycle/roomOfChat';
import { hasLeftSince, isRoomReloadedSince, readChatOverlay } from '../store/chatOverlay';
import { saveChatsToLocal } from '../store/saveChatsToLocal';
import { inPinnedOrder, readPinnedOrder } from '../store/storedChatChoices';
import { unreadFields } from '../store/unreadState';
import { placeChats, splitRoomPage } from './mergeRoomPage';
import { addTeamsAndPeopleFromRooms, type RoomRow } from './roomRows';
import { lastMessageServerId } from './withLocalChanges';

/** One load of the room list. */
export interface RoomListRun {
  asked: RequestNumber;
  /** The chats as they were before this load. */
  before: Table<Chat>;
  /** IDs of the chats on all pages that have been loaded so far. */
  placed: Set<string>;
  /** False when a newer load has started or the user has signed out. */
  isLatest: () => boolean;
}

const showBadge = (): AppThunk => (dispatch, getState) => {
  const { unreadChatCount, importantChatCount } = getState().chats;
  dispatch(setUnreadChatsCountAndBadge(unreadChatCount, importantChatCount > 0));
};

/** Adds one page of the room list to the chats in the store. */
export const storeRoomPage =
  (run: RoomListRun, page: readonly RoomRow[], asked: RequestNumber): AppThunk =>
  (dispatch, getState) => {
    const rows = page.filter(({ chat }) => !hasLeftSince(chat.id, asked));
    dispatch(addTeamsAndPeopleFromRooms(rows, asked));
    const state = getState();
    const { chats, pinned, open: opened, closed } = splitRoomPage(rows, state.chats.byId, asked);
    const open = chats[state.navigation.selectedChatId];
    // After a lost connection, `isDirty` is true until the missed messages are loaded.
    const hasMissedMessages = open && state.chats.byId.get(open.id)?.isDirty;
    if (open && !hasMissedMessages && !isOvertaken(open, { serverId: newestLoadedServerId(state, open.teamId) })) {
      dispatch(followUnreadCount(open.teamId, open.unreadCount));
      // The user is reading this chat, but the server doesn't know that yet and still counts its messages as unread.
      if (isReadingRoom(state, open.id)) Object.assign(open, unreadFields(0));
    }
    // After the start, the user can open a chat before the number of its new messages is known. The chat now scrolls to
    // the first of them, or the user would miss them.
    const unreadCount = rows.find(({ chat }) => chat.id === open?.id)?.chat.unreadCount ?? 0;
    const hasNews = state.chats.areChatsDirty && unreadCount > (run.before.get(open?.id)?.unreadCount ?? 0);
    if (open && hasNews && opensAtEnd(open.id)) {
      Object.assign(open, { openUnreadCount: unreadCount, newMessagesLineId: null, landOnAnchorPending: true });
    }
    dispatch(addChats(chats));

    const { pinnedChatIds, openChatIds, isLockPinnedChats } = getState().chats;
    const isPlaced = (id: string) => run.placed.has(id) || readChatOverlay(id, run.asked)?.lastMsgId !== undefined;
    const pinnedPlaces = { arrived: pinned, left: [...opened, ...closed], isPlaced };
    // If the user has locked the order of the pinned chats, the server's order is ignored.
    if (isLockPinnedChats) pinnedPlaces.isPlaced = () => true;
    const pinnedIds = placeChats(pinnedChatIds, pinnedPlaces);
    const order = isLockPinnedChats ? readPinnedOrder(state.auth.currentUserId) : [];
    dispatch(addPinnedList(inPinnedOrder(pinnedIds, order)));
    dispatch(setOpenedList(placeChats(openChatIds, { arrived: opened, left: [...pinned, ...closed], isPlaced })));
    for (const id of Object.keys(chats)) run.placed.add(id);
    // If the room list contains a newer message than the store, the event about this message may have been lost. So the
    // room is loaded again.
    const isAhead = ({ chat }: RoomRow) => lastMessageServerId(chat) > lastMessageServerId(chats[chat.id]);
    for (const { chat } of rows.filter(isAhead)) {
      dispatch(rereadRoomListFields(chat.teamId, { unread: true, lastMessage: true }));
    }
    for (const { chat } of rows) dispatch(loadMissedChanges(chat.teamId, asked));
    dispatch(showBadge());
  };

/** Returns true when the user is no longer in the room. Null when this is unknown because the request has failed. */
async function isRoomGone(token: Token, roomId: number): Promise<boolean | null> {
  try {
    // The server also returns public channels to users who aren't members. Only `joined` says whether the user is in
    // the room.
    return requireResponse(await chatService.getRoom(token, roomId)).joined === false;
  } catch (failure) {
    return isRoomClosed(failure) || null;
  }
}

/**
 * Removes the chats of rooms that the user has left, in case the event about this was lost. Asks the server about each
 * room missing from the pages, because it may only have moved to another page during the load.
 */
const leaveGoneRooms =
  (run: RoomListRun): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    for (const { id, teamId } of run.before.rows()) {
      if (run.placed.has(id) || !teamId || !getState().chats.byId.has(id)) continue;
      const asked = nextRequestNumber();
      const isGone = await isRoomGone(getState().auth.sessionId, teamId);
      if (!run.isLatest()) return;
      // The chat stays if the user joined the room again during the request.
      if (isGone && !isRoomReloadedSince(id, asked)) dispatch(roomDeleted({ roomId: teamId }));
      // The request has failed, so it is unknown whether the user is still in the room. `refreshRoom` makes up to
      // `MOST_TRIES` more attempts.
      if (isGone === null) void dispatch(refreshRoom(teamId));
    }
    const { byId, openChatIds, pinnedChatIds } = getState().chats;
    const isKnown = (id: string) => byId.has(id);
    if (!openChatIds.every(isKnown)) dispatch(setOpenedList(openChatIds.filter(isKnown)));
    if (!pinnedChatIds.every(isKnown)) dispatch(addPinnedList(pinnedChatIds.filter(isKnown)));
  };

/**
 * Asks the server for the missing rooms of open direct chats. For example, the app may have been closed before the
 * server had created a room.
 */
const askForMissingRooms = (): AppThunk => (dispatch, getState) => {
  const { byId, openChatIds } = getState().chats;
  for (const id of openChatIds.filter((chatId) => byId.get(chatId)?.teamId === null)) {
    dispatch(roomOfChat(id)).catch((failure) => log.warn('[ChatPanel/chatLifecycle]', describeFailure(failure)));
  }
};

/**
 * Called when all needed pages of the room list are loaded. `isWhole` is true when the pages contained all rooms of the
 * user.
 */
export const finishRoomList =
  (run: RoomListRun, isWhole: boolean): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (isWhole) await dispatch(leaveGoneRooms(run));
    if (!run.isLatest()) return;
    dispatch(askForMissingRooms());
    dispatch(showBadge());
    dispatch(flushAllReads());
    dispatch(syncPresenceSubscriptions());
    dispatch(saveChatsToLocal());
  };
