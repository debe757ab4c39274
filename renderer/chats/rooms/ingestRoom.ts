import { log } from '../../foundation/log/log';
import { nextRequestNumber, type RequestNumber } from '../../foundation/session/ChangeLog';
import { readLatest, startSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { setBadgeFromUnread } from '../../notifications/unreadBadge';
import { isRoomClosed, loadMissedChanges, MOST_TRIES } from '../../realtime/rooms/refreshRoom';
import { roomFieldsOf } from '../../server/chatAdapters/roomKinds';
import { chatService } from '../../server/chatService/chatService';
import { requireResponse } from '../../server/requireResponse';
import { addChats, addOpenChat, updateChat } from '../lifecycle/chatUpdates';
import { setPinned } from '../lifecycle/pinChats';
import { hasLeftSince, readChatOverlay, recordServerChat, setChatOverlay } from '../store/chatOverlay';
import { isRoomNotLoaded } from '../store/createChatRecord';
import { findChatByRoomId } from '../store/findChatByRoomId';
import { addTeamsAndPeopleFromRooms, toRoomRow } from './roomRows';
import { withLocalChanges } from './withLocalChanges';

type Id = string | number;

/** Adds a room to the chat list. Returns the ID of its chat. Null when the response contains no room. */
export const ingestRoom =
  (response: unknown, asked?: RequestNumber): AppThunk<string | null> =>
  (dispatch, getState) => {
    const row = toRoomRow(response);
    if (!row) return null;
    const chat = asked ? withLocalChanges(row.chat, getState().chats.byId.get(row.chat.id), asked) : row.chat;
    if (asked) recordServerChat(chat, asked);
    dispatch(addTeamsAndPeopleFromRooms([row]));
    dispatch(addChats({ [chat.id]: chat }));
    if (asked) dispatch(loadMissedChanges(chat.teamId, asked));
    if (chat.isPinned) dispatch(setPinned(chat.id, true, chat.pinnedAt));
    else dispatch(addOpenChat(chat.id));
    dispatch(setBadgeFromUnread());
    return chat.id;
  };

/** Loads a room that isn't in the chat list yet. Retries after a failure. */
export const ingestRoomById =
  (roomId: Id, failures = 0): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const key = String(roomId);
    const known = findChatByRoomId(getState(), key);
    if (known && !isRoomNotLoaded(known)) return;
    const stillSignedIn = whileSignedIn(getState);
    try {
      await readLatest(`room ${key}`, getState, async () => {
        const asked = nextRequestNumber();
        const room = requireResponse(await chatService.getRoom(getState().auth.sessionId, key));
        const id = toRoomRow(room)?.chat.id;
        const isWanted = id && stillSignedIn() && !hasLeftSince(id, asked);
        const chatId = isWanted ? dispatch(ingestRoom(room, asked)) : null;
        if (chatId) log.info(`[ChatPanel/history] ingested new room via realtime: ${chatId}`);
      });
    } catch (failure) {
      log.error('[ChatPanel/history] ingestRoomById', failure);
      const count = failures + 1;
      if (isRoomClosed(failure) || count >= MOST_TRIES || !stillSignedIn()) return;
      // Retries later, because the chat would otherwise stay missing until the next event about the room.
      const wait = retryDelaySeconds(count) * 1000;
      startSessionTimer(`room ${key} again`, wait, () => dispatch(ingestRoomById(roomId, count)));
    }
  };

/**
 * Updates the chat of a room from a server response. Returns the ID of the chat, or null when the chat list doesn't
 * contain the room.
 */
export const applyRoomUpdate =
  (response: unknown, asked?: RequestNumber): AppThunk<string | null> =>
  (dispatch, getState) => {
    const row = toRoomRow(response);
    const stored = row && getState().chats.byId.get(row.chat.id);
    if (!stored) return null;
    dispatch(addTeamsAndPeopleFromRooms([row]));
    const newer = asked === undefined ? null : readChatOverlay(stored.id, asked);
    const { isPinned = false, ...fields } = roomFieldsOf({ ...row.chat, ...newer });
    // Prevents a room list that was requested earlier from replacing these newer values.
    setChatOverlay(stored.id, fields);
    dispatch(updateChat({ ...fields, id: stored.id }));
    if (isPinned !== stored.isPinned) dispatch(setPinned(stored.id, isPinned, fields.pinnedAt));
    return stored.id;
  };

/** Updates the chat of a room, or adds the room to the chat list if it is missing. Returns the ID of the chat. */
export const upsertRoom =
  (response: unknown, asked?: RequestNumber): AppThunk<string | null> =>
  (dispatch) =>
    dispatch(applyRoomUpdate(response, asked)) ?? dispatch(ingestRoom(response, asked));
