/*
 * Runs the conversation search and puts its results into the store, while found people are
 * returned to the caller. A module variable holds the newest search, so that an older one can
 * neither store its results nor switch off the loading marks. The results are stored with a
 * request number taken before the request, which lets later room changes win.
 */
import { log } from '../../foundation/log/log';
import { nextRequestNumber, type RequestNumber } from '../../foundation/session/ChangeLog';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { UserSearchResultPayload } from '../../server/apiSchemas/rooms';
import { isPayload } from '../../server/chatAdapters/valueRules';
import { buildQuery } from '../../server/chatService/serviceAnswers';
import { chatV1 } from '../../server/endpoints/chatV1';
import { transactions } from '../../server/transactions';
import { setChatSearchResultsProgress } from '../lifecycle/chatUpdates';
import { chatNavigationActions } from '../navigation/chatNavigationActions';
import { addTeamsAndPeopleFromRooms, type RoomRow, toRoomRows } from '../rooms/roomRows';
import { chatActionTypes as types } from '../store/chatActionTypes';

interface SearchOptions {
  includePeople?: boolean;
  signal?: AbortSignal;
}

/**
 * Null when no search is running. It also serves as a mark of ownership: a search may clean up
 * only while its own controller is here.
 */
let newest: AbortController | null = null;
// Setting this to null keeps the cancelled search from writing its loading marks to the store
// after the session.
atSessionEnd(() => {
  newest?.abort();
  newest = null;
});

const takeResults =
  (rows: readonly RoomRow[], asked: RequestNumber): AppThunk =>
  (dispatch, getState) => {
    const ownId = Number(getState().auth.currentUserId);
    // Leaves out rows without a chat id and a direct chat of the user with themselves, unless it
    // is the chat for own notes.
    const kept = rows.filter(({ chat }) => chat.id && (chat.isGroupChat || chat.isNoteToSelf || chat.userId !== ownId));
    dispatch(addTeamsAndPeopleFromRooms(kept, asked));
    dispatch({
      type: types.SET_CHAT_SEARCH_RESULTS_OBJS,
      objs: Object.fromEntries(kept.map(({ chat }) => [chat.id, chat])),
    });
    // The ids come last, so each listed id already has its chat in the store.
    dispatch({ type: types.SET_CHAT_SEARCH_RESULTS_IDS, list: kept.map(({ chat }) => chat.id) });
  };

/**
 * Searches the server for conversations by name. `includePeople` also finds people. Each new search cancels the
 * previous search.
 */
export const searchChatsAsync =
  (
    query = '',
    { includePeople = false, signal }: SearchOptions = {},
  ): AppThunk<Promise<{ people?: UserSearchResultPayload[] } | undefined>> =>
  async (dispatch, getState) => {
    newest?.abort();
    const search = new AbortController();
    newest = search;
    signal?.addEventListener('abort', () => search.abort(), { once: true });
    dispatch(chatNavigationActions.showLoader());
    dispatch(setChatSearchResultsProgress(true));
    try {
      const words = buildQuery({ q: query, check_private_chats: true, include_people: includePeople || null });
      const path = chatV1.searchConversations + words;
      // Has to be taken before the request is sent. A room that changes while the server is
      // answering then counts as newer than this response.
      const asked = nextRequestNumber();
      const response = await transactions.getRequest(path, getState().auth.sessionId, search.signal);
      // An answer can still arrive after the search was cancelled, so the signal is checked again
      // before anything is stored.
      if (search.signal.aborted || !isPayload(response)) return undefined;
      dispatch(takeResults(toRoomRows(response) ?? [], asked));
      // Null means that nobody was found and becomes an empty list. A missing field stays
      // undefined, so the caller can tell the two apart.
      const people = (response.people === null ? [] : response.people) as UserSearchResultPayload[] | undefined;
      return { people: Array.isArray(people) ? people.filter(isPayload) : undefined };
    } catch (failure) {
      // Being replaced by a newer search is normal, so it is not logged as an error.
      const write = search.signal.aborted ? log.info : log.error;
      write('[chats Actions]: searchChatsAsync ', search.signal.aborted ? 'aborted' : failure);
      return undefined;
    } finally {
      // If "ab" has replaced "a", the end of "a" must leave the loader on, because "ab" is still
      // running.
      if (newest === search) {
        newest = null;
        dispatch(chatNavigationActions.showLoader(false));
        dispatch(setChatSearchResultsProgress(false));
      }
    }
  };
