import { selectCurrentUserId } from '../../auth/authSelectors';
import { lateBound } from '../../foundation/lateBound';
import { nextRequestNumber, type RequestNumber } from '../../foundation/session/ChangeLog';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { PickerEntry } from '../../modals/pickerEntries';
import { startChatModalActionTypes as types } from '../../modals/startChatModal';
import { photoUrl } from '../../server/chatAdapters/photoUrl';
import { toChat } from '../../server/chatAdapters/toChat';
import { eachOf, isPayload, type Payload, stampOrNull, textOrEmpty } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { requireResponse } from '../../server/requireResponse';
import { addNamedPeople } from '../addNamedPeople';
import { sortByNameMatch } from '../picker/sortByNameMatch';

const RECENT_ROOMS = 20;

interface RecentRooms {
  rooms: unknown[];
  asked: RequestNumber;
}

/**
 * The user's recent conversations. They are loaded once each time a dialog opens, so that clearing the search needs no
 * request.
 */
let recentRooms: Promise<RecentRooms> | null = null;
let search: AbortController | null = null;
/** Increased by each request for the dialog's list, to ignore responses to earlier requests. */
let newest = 0;

const startList = (): number => {
  search?.abort();
  search = null;
  newest += 1;
  return newest;
};

/** Deletes the loaded list, so that the next dialog loads a new one. */
export function forgetRecentConversations(): void {
  startList();
  recentRooms = null;
}

atSessionEnd(forgetRecentConversations);

async function askForRooms(token: string | null): Promise<RecentRooms> {
  const asked = nextRequestNumber();
  const response: unknown = requireResponse(await chatService.listRooms(token, { page: 1, perPage: RECENT_ROOMS }));
  const list = isPayload(response) ? (response.rooms ?? response.conversations) : response;
  return { rooms: Array.isArray(list) ? list : [], asked };
}

function readRecentRooms(token: string | null): Promise<RecentRooms> {
  if (recentRooms) return recentRooms;
  const reading = askForRooms(token);
  recentRooms = reading;
  reading.catch(() => {
    if (recentRooms === reading) recentRooms = null;
  });
  return reading;
}

/**
 * Loads a new list for the dialog. `read` requests the data and returns the action that stores it. Resolves to false
 * after an error. Ignores errors when the list is no longer needed.
 */
const showList =
  (tag: string, read: (token: string | null) => Promise<AppThunk>): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const number = startList();
    const stillSignedIn = whileSignedIn(getState);
    const isWanted = () => number === newest && stillSignedIn();
    dispatch({ type: types.SET_LOADER, isLoading: true });
    try {
      const store = await read(getState().auth.sessionId);
      if (isWanted()) dispatch(store);
      return true;
    } catch (failure) {
      if (!isWanted()) return true;
      dispatch(handleCommonErr(failure, `[StartModels Action ${tag}]`));
      return false;
    } finally {
      if (isWanted()) dispatch({ type: types.SET_LOADER, isLoading: false });
    }
  };

/**
 * Converts a room to an entry of the recent conversations. Null for a chat without other people, such as the user's
 * notes to themselves.
 */
function toRecent(room: unknown) {
  const chat = toChat(room);
  const id = Number(chat?.isGroupChat ? chat.teamId : chat?.userId);
  if (!chat || !id || chat.isNoteToSelf) return null;
  const entry: PickerEntry = {
    id,
    isGroup: chat.isGroupChat,
    lastActiveAt: stampOrNull((room as Payload).updated_at),
  };
  return { room: room as Payload, chat, entry };
}

export const getRecentConversationsAsync = () =>
  showList('getRecentConversationsAsync', async (token) => {
    const { rooms, asked } = await readRecentRooms(token);
    const rows = eachOf(rooms, toRecent);
    return (dispatch) => {
      dispatch(lateBound.getChatsActions().addTeamsAndPeopleFromRooms(rows, asked));
      dispatch({ type: types.GET_RECENT_CONVERSATIONS, recentConversations: rows.map(({ entry }) => entry) });
    };
  });

function toPickerEntry(user: unknown) {
  if (!isPayload(user) || !Number(user.id)) return null;
  return {
    id: Number(user.id),
    name: textOrEmpty(user.name) || textOrEmpty(user.full_name) || textOrEmpty(user.text),
    photo: photoUrl(user.avatar_url, user.avatar_updated_at),
    isGroup: false,
    hasDefaultImage: !user.avatar_url,
    detail: textOrEmpty(user.detail),
  };
}

export const searchUsersAsync = (text: string) =>
  showList('searchUsersAsync', async (token) => {
    search = new AbortController();
    const response = requireResponse(await chatService.searchUsers(token, text, search.signal));
    return (dispatch, getState) => {
      const ownId = Number(selectCurrentUserId(getState()));
      const users = eachOf(response.results, toPickerEntry).filter(({ id }) => id !== ownId);
      dispatch(addNamedPeople(users.map(({ id, name, photo }) => ({ id, name, photo: photo || null }))));
      dispatch({ type: types.SEARCH_USER, users: sortByNameMatch(users, text) });
    };
  });
