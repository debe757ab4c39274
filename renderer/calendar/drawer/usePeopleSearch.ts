/*
 * Keeps the query and its result in state, and connects them with one effect that starts over when
 * the query, connection, `active` or session ID changes. Each run reports `searching` at once and
 * sends its request after the pause.
 */
import { useEffect, useState } from 'react';
import { useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { toAppRequestError } from '../../server/appRequest';
import { searchCalendarPeople } from '../calendarService';
import type { CalendarPerson } from '../event/eventDraft';

const PAUSE_MS = 250;

interface Found {
  people: CalendarPerson[];
  searching: boolean;
  searchError: string | null;
}

const nothing: Found = { people: [], searching: false, searchError: null };

/** Finds people to invite, once the typing pauses. Only the answer to the last query counts. */
export function usePeopleSearch(active: boolean) {
  const [query, search] = useState('');
  const [found, setFound] = useState(nothing);
  const online = useSelector(({ navigation }: RootState) => navigation.isOnline);
  const token = useSelector(({ auth }: RootState) => auth.sessionId);
  useEffect(() => {
    // Also clears the people found earlier, for example when the user empties the field.
    if (!query.trim() || !online || !active) {
      setFound(nothing);
      return;
    }
    let isLatest = true;
    // Starts from `nothing`, so every answer also ends `searching` and removes an old error.
    const show = (answer: Partial<Found>) => isLatest && setFound({ ...nothing, ...answer });
    show({ searching: true });
    const timer = setTimeout(() => {
      searchCalendarPeople(token, query).then(
        ({ people }) =>
          show({ people, searchError: people.length > 0 ? null : translator.__('ai_notepad_no_people_found') }),
        (failure) => show({ searchError: toAppRequestError(failure).message }),
      );
    }, PAUSE_MS);
    // Clearing the timer stops a request that wasn't sent yet, and `isLatest` silences one that
    // was. If a letter follows after 100 ms, the first query is never sent.
    return () => {
      isLatest = false;
      clearTimeout(timer);
    };
  }, [query, online, active, token]);
  return { query, search, ...found };
}
