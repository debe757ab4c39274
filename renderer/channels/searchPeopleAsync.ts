/*
 * Sends a trimmed name query to the server with the session of the signed-in user and turns the
 * answer into clean, sorted rows. Failures are logged and returned as `error` with an empty list,
 * so callers check that field instead of catching.
 */
import { selectCurrentUserId } from '../auth/authSelectors';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { sortByNameMatch } from '../people/picker/sortByNameMatch';
import { describeFailure, failureWords } from '../server/chatAdapters/failures';
import { textOrEmpty } from '../server/chatAdapters/valueRules';
import { searchUsers } from '../server/chatService/people';
import { requireResponse } from '../server/requireResponse';

interface FoundPerson {
  id: number;
  name: string;
  avatarUrl: string;
  /** A short text that distinguishes people with the same name. */
  detail: string;
}

export interface PeopleSearch {
  people: FoundPerson[];
  error: string | null;
}

interface SearchOptions {
  /** True to find only people who may use the chat. */
  chatUsers?: boolean;
  excludeIds?: readonly number[];
}

/** Searches for colleagues by name. The result never contains the user. */
export const searchPeopleAsync =
  (text: string, options?: SearchOptions): AppThunk<Promise<PeopleSearch>> =>
  async (_dispatch, getState) => {
    const query = text.trim();
    // A blank query gives an empty result without asking the server.
    if (!query) return { people: [], error: null };
    // Both ids are compared as strings, so 7 and '7' count as the same person.
    const ownId = String(selectCurrentUserId(getState()));
    try {
      const response = requireResponse(await searchUsers(getState().auth.sessionId, query, null, options));
      const people = (response.results ?? [])
        .filter(({ id }) => String(id) !== ownId)
        .map(({ id, name, text: label, email, avatar_url: avatar, detail }) => ({
          id: Number(id),
          name: textOrEmpty(name) || textOrEmpty(label),
          email: textOrEmpty(email),
          avatarUrl: textOrEmpty(avatar),
          detail: textOrEmpty(detail),
        }));
      // `Number` turns an unusable id into NaN and null into 0. Both are dropped here, so each
      // person left has a positive id.
      const known = people.filter(({ id }) => Number.isFinite(id) && id > 0);
      return { people: sortByNameMatch(known, query), error: null };
    } catch (failure) {
      log.warn('[channels/people]', describeFailure(failure));
      return { people: [], error: failureWords(failure) };
    }
  };
