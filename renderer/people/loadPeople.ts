import { KV } from '../foundation/KV';
import { log } from '../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { apiEndpoints } from '../server/apiEndpoints';
import type { Person } from '../server/chatAdapters/records';
import { eachOf, isPayload, unwrap } from '../server/chatAdapters/valueRules';
import { buildQuery } from '../server/chatService/serviceAnswers';
import { handleCommonErr } from '../server/handleCommonErr';
import { requireResponse } from '../server/requireResponse';
import { transactions } from '../server/transactions';
import { addUpdatePeopleData, addUsers } from './addUpdatePeopleData';
import {
  PEOPLE_PAGE,
  type PeopleSort,
  setIsDirty,
  setPeopleIds,
  setProgress,
  setStopPagination,
  storedPeople,
} from './peopleDataSlice';
import { toColleague } from './toColleague';

/**
 * Request parameters for each sort order. The server can't sort by presence, so the people panel sorts the list itself.
 */
const sortings: Record<PeopleSort, object> = {
  Name: { sort_by: 'name', sort_order: 'asc' },
  LastInteractedAt: { sort_by: 'updated_at', sort_order: 'desc' },
  OnlineState: {},
};

let directoryRead: AbortController | null = null;
const profileReads = new Map<number, AbortController>();

atSessionEnd(() => {
  for (const reading of [directoryRead, ...profileReads.values()]) reading?.abort();
  directoryRead = null;
  profileReads.clear();
});

/** Keeps fields of the user's own record that only the response of `getMe` contains. */
function keepOwnFields(own: Person | undefined, told: Person): Person {
  if (!own) return told;
  const { points, pointsToNextLevel, type } = own;
  return { ...own, ...told, type: type ?? told.type, ...(told.points === 0 && { points, pointsToNextLevel }) };
}

/** Keeps a presence that changed while the directory was loading, because it is newer than the response. */
function keepNewerPresence(before: Person | undefined, now: Person | undefined, told: Person): Person {
  if (!now || now.onlineState === before?.onlineState) return told;
  const { onlineState, presenceId, isDnd } = now;
  return { ...told, onlineState, presenceId, isDnd };
}

function saveForNextStart(ids: number[], people: Record<string, Person>): void {
  localStorage.setItem('peopleIds', JSON.stringify(ids));
  localStorage.setItem('peopleById', JSON.stringify({ ...storedPeople(), ...people }));
}

/** "dropped" when nothing was loaded, for example because of a newer request or a sign-out. */
type PageOutcome = 'shown' | 'failed' | 'dropped';

/**
 * Loads a page of the directory. The first page replaces the list, so its request cancels a running one. Later pages
 * aren't loaded while another request is running.
 */
export const getAllChatUserDataAsync =
  (search = '', perPage = PEOPLE_PAGE, offset = 0, sort?: PeopleSort): AppThunk<Promise<PageOutcome>> =>
  async (dispatch, getState) => {
    const isFirst = offset <= 1;
    const { auth, peopleData } = getState();
    const stillSignedIn = whileSignedIn(getState);
    if ((!isFirst && peopleData.inProgress) || !stillSignedIn()) return 'dropped';
    directoryRead?.abort();
    const reading = new AbortController();
    directoryRead = reading;
    const isNewest = () => directoryRead === reading && stillSignedIn();
    dispatch(setProgress(true));
    try {
      const query = buildQuery({
        page: Math.floor(offset / Math.max(perPage, 1)) + 1,
        per_page: perPage,
        search: search || undefined,
        ...sortings[sort ?? peopleData.sortPeoplePanel],
      });
      const response = requireResponse(
        await transactions.getRequest(apiEndpoints.colleagues + query, auth.sessionId, reading.signal),
      );
      if (!isNewest()) return 'dropped';
      const users = eachOf(isPayload(response) ? response.users : response, toColleague);
      const { peopleById, peopleIds } = getState().peopleData;
      const ownId = Number(getState().auth.currentUserId);
      const people = Object.fromEntries(
        users.map((user) => {
          const now = peopleById.get(user.id);
          const told = keepNewerPresence(peopleData.peopleById.get(user.id), now, user);
          return [user.id, user.id === ownId ? keepOwnFields(now, told) : told];
        }),
      );
      const ids = [...new Set([...(isFirst ? [] : peopleIds), ...users.map(({ id }) => id)])];
      if (users.length > 0) dispatch(addUsers(people));
      dispatch(setIsDirty(false));
      dispatch(setPeopleIds(ids));
      dispatch(setStopPagination(users.length < perPage));
      // Search results are not saved, because the next start shows the whole directory.
      if (offset === 0 && !search) saveForNextStart(ids, people);
      if (KV.logEveryThing) log.logData('[peoplePanel-actions getAllChatUserDataAsync]: ', users);
      return 'shown';
    } catch (failure) {
      if (!isNewest()) return 'dropped';
      log.error('[People Action] getUsersData', failure);
      dispatch(handleCommonErr(failure, '[people panel action getAllChatUserDataAsync]'));
      return 'failed';
    } finally {
      if (isNewest()) {
        directoryRead = null;
        dispatch(setProgress(false));
      }
    }
  };

/** Searches the directory. Loads only the first page of the results. */
export const getSolrLookaheadSearchAsync = (text: string) => getAllChatUserDataAsync(text);

/** Loads one person's profile. */
export const getPeopleDataAsync =
  (userId: string | number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const id = Number.parseInt(String(userId), 10);
    if (!id) {
      log.error('[People Action] NaN id');
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    profileReads.get(id)?.abort();
    const reading = new AbortController();
    profileReads.set(id, reading);
    try {
      const path = apiEndpoints.getUser.replace('{0}', String(id));
      const user = unwrap(await transactions.getRequest(path, getState().auth.sessionId, reading.signal), 'user');
      const person = toColleague(user && { ...user, full_name: user.name || user.full_name });
      if (!person || !stillSignedIn()) return;
      const { auth, peopleData } = getState();
      // Fields that the profile doesn't contain must not overwrite known values.
      const merged = id === Number(auth.currentUserId) ? keepOwnFields(peopleData.peopleById.get(id), person) : person;
      const { onlineState, presenceId, isDnd, statusMsg: _text, customStatusData: _status, ...told } = merged;
      dispatch(addUpdatePeopleData({ ...told, ...(onlineState && { onlineState, presenceId, isDnd }) }));
      if (KV.logEveryThing) log.logData('[peoplePanel-actions getPeopleDataAsync]: ', user);
    } catch (failure) {
      log.error('[People Action] getPeopleDataAsync', (failure as Error)?.stack);
    } finally {
      if (profileReads.get(id) === reading) profileReads.delete(id);
    }
  };

/** Keeps only the first page of the loaded directory. */
export const removeExtraPeople = (): AppThunk => (dispatch, getState) => {
  const { peopleIds } = getState().peopleData;
  if (peopleIds.length > PEOPLE_PAGE) dispatch(setPeopleIds(peopleIds.slice(0, PEOPLE_PAGE)));
};
