import { useMemo, useRef } from 'react';
import { useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { isLocalNoteId } from '../notesCache/noteKeys';
import type { NotepadMeeting } from '../records/meetingRecords';
import { sameId } from '../records/sameId';
import { mergeNoteSearchResults } from '../search/noteSearch';
import { selectMeetingListPinnedFirst } from '../selectors/meetingSelectors';
import { sameListPlace } from '../state/listScope';
import type { ListScope } from '../state/listState';
import { notebookIdOf } from '../state/notebookReducers';
import type { ListSort } from './listViewStorage';
import { searchLocalNotes } from './searchLocalNotes';

interface ListedNotes {
  rows: readonly NotepadMeeting[];
  /** True while the server hasn't responded to the current search. */
  pending: boolean;
  /** True until the server has sent this list. Until then, the rows are the notes on this device. */
  isUnread: boolean;
}

const isOwnNote = ({ id, owner_user_id: ownerId, created_by: author }: NotepadMeeting, userId: Id): boolean =>
  isLocalNoteId(id) || String(ownerId ?? author?.id) === String(userId);

/** True while the store still contains the previous list, because the server hasn't sent the `wanted` one yet. */
export function selectIsListOutdated({ aiNotepad }: RootState, wanted: ListScope): boolean {
  const scope = aiNotepad.meetings.scope ?? {};
  return !sameListPlace(scope, wanted) || Boolean(scope.q?.trim() && !wanted.q?.trim());
}

/**
 * Returns the notes in the store that belong to the list. The store adds the user's new notes to any open list, even to
 * the trash, to another notebook and to the notes of others.
 */
export function useNotesOfList({ view, filter, notebookId }: ListScope): readonly NotepadMeeting[] {
  const stored = useSelector(selectMeetingListPinnedFirst);
  const userId = useSelector(({ auth }: RootState) => auth.currentUserId);
  return useMemo(() => {
    if (view === 'trash') return stored.filter((note) => note.deleted_at);
    if (filter === 'shared') return stored.filter((note) => !isOwnNote(note, userId));
    return notebookId == null ? stored : stored.filter((note) => sameId(notebookIdOf(note), notebookId));
  }, [stored, view, filter, notebookId, userId]);
}

/**
 * Returns the notes for the list. Until the server has responded, these are the notes that are stored on this device. A
 * search also begins with those, and the server's results are added below.
 */
export function useListedNotes(
  query: string,
  { view, filter, notebookId }: Omit<ListScope, 'q' | 'sort'>,
  sort: ListSort,
): ListedNotes {
  const place = useMemo(() => ({ view, filter, notebookId }), [view, filter, notebookId]);
  const isUnread = useSelector((state: RootState) => selectIsListOutdated(state, { ...place, q: query }));
  const listed = useNotesOfList(place);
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

  // Remembers the order, so that visible rows stay in place when more notes are found.
  shown.current = found ?? { list: '', ids: [] };
  return { rows: found?.rows ?? pool ?? listed, pending: found?.pending ?? false, isUnread };
}
