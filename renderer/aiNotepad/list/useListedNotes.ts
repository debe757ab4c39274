import { useMemo, useRef } from 'react';
import { useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import type { NotepadMeeting } from '../records/meetingRecords';
import { mergeNoteSearchResults } from '../search/noteSearch';
import { selectMeetingListPinnedFirst } from '../selectors/meetingSelectors';
import { sameListPlace } from '../state/listScope';
import type { ListScope } from '../state/listState';
import type { ListSort } from '../storedListView';
import { searchLocalNotes } from './searchLocalNotes';

interface ListedNotes {
  rows: readonly NotepadMeeting[];
  /** The server hasn't answered the search as it is typed. */
  pending: boolean;
  /** The server's list is still that of another place, so these are the notes that this device knows of. */
  isUnread: boolean;
}

/** Whether the store's list shows something else than is wanted: it keeps the former one until the server has answered. */
export function selectIsListUnread({ aiNotepad }: RootState, wanted: ListScope): boolean {
  const scope = aiNotepad.meetings.scope ?? {};
  return !sameListPlace(scope, wanted) || Boolean(scope.q?.trim() && !wanted.q?.trim());
}

/**
 * The notes that the person wants to see, at once: what the server has listed, or what this device knows until it has.
 * Searching finds them while one types, first here and then at the server, whose finds join below.
 */
export function useListedNotes(
  query: string,
  { view, filter, notebookId }: Omit<ListScope, 'q' | 'sort'>,
  sort: ListSort,
): ListedNotes {
  const place = useMemo(() => ({ view, filter, notebookId }), [view, filter, notebookId]);
  const isUnread = useSelector((state: RootState) => selectIsListUnread(state, { ...place, q: query }));
  const listed = useSelector(selectMeetingListPinnedFirst);
  const held = useSelector(({ aiNotepad }: RootState) => (query || isUnread ? aiNotepad.meetings.byId : null));
  const answeredQuery = useSelector(({ aiNotepad }: RootState) => aiNotepad.meetings.scope?.q ?? null);
  const shown = useRef<{ list: string; ids: string[] }>({ list: '', ids: [] });

  const pool = useMemo(
    () => held && searchLocalNotes(isUnread ? [] : listed, held.rows(), place, sort),
    [held, listed, isUnread, place, sort],
  );
  const found = useMemo(() => {
    if (!pool || !query) return null;
    const list = JSON.stringify([sort, place]);
    const merged = mergeNoteSearchResults({
      query,
      pool,
      serverRows: isUnread ? [] : listed,
      answeredQuery: isUnread ? null : answeredQuery,
      shown: shown.current.list === list ? shown.current.ids : [],
    });
    return { ...merged, list };
  }, [pool, listed, isUnread, query, answeredQuery, place, sort]);

  // What stands on the screen keeps its order, whatever is found next.
  shown.current = found ?? { list: '', ids: [] };
  return { rows: found?.rows ?? pool ?? listed, pending: found?.pending ?? false, isUnread };
}
