/*
 * Searches for guests by name while the user types. `useTypedSearch` decides when to call `find`,
 * which returns people and error messages alike as a result. The search runs only while it is
 * active and the device is online, and is repeated when that changes.
 */
import { useEffect, useEffectEvent } from 'react';
import { useSelector } from 'react-redux';
import { useTypedSearch } from '../../foundation/searching/useTypedSearch';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { sortByNameMatch } from '../../people/picker/sortByNameMatch';
import { toAppRequestError } from '../../server/appRequest';
import { searchCalendarPeople } from '../calendarService';
import type { CalendarPerson } from '../event/eventDraft';

const PAUSE_MS = 250;

interface Found {
  people: CalendarPerson[];
  searchError: string | null;
}

const nobody: Found = { people: [], searchError: null };

export function useGuestSearch(active: boolean) {
  const isOnline = useSelector(({ navigation }: RootState) => navigation.isOnline);
  const token = useSelector(({ auth }: RootState) => auth.sessionId);
  const isAsked = active && Boolean(isOnline);
  const find = async (query: string): Promise<Found> => {
    // Resolves without a request, so results disappear when the search is switched off or the
    // device goes offline.
    if (!isAsked) return nobody;
    try {
      const { people } = await searchCalendarPeople(token, query);
      return {
        people: sortByNameMatch(people, query),
        searchError: people.length > 0 ? null : translator.__('ai_notepad_no_people_found'),
      };
    } catch (failure) {
      // A failure becomes a result, so its message takes the place of the people found before.
      return { people: [], searchError: toAppRequestError(failure).message };
    }
  };
  const { query, found, isSearching, setQuery } = useTypedSearch({ waitMs: PAUSE_MS, search: find, none: nobody });
  // Reads the latest query without being a dependency of the effect, which would otherwise run
  // after every change of the text.
  const searchAgain = useEffectEvent(() => setQuery(query));
  // biome-ignore lint/correctness/useExhaustiveDependencies: searches again when the search becomes possible, for example when the device is online again
  useEffect(() => searchAgain(), [isAsked]);
  // Hides the previous people and error while a search is running, so they don't appear to belong
  // to the new query.
  return { query, search: setQuery, searching: isAsked && isSearching, ...(isSearching ? nobody : found) };
}
