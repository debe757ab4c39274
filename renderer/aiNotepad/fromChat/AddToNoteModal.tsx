/*
 * Combines two searches for the note that receives the message. Notes in the store are filtered at
 * once with each letter, and after a pause in typing the server is asked for further matches. Its
 * answer consists of IDs only, which are looked up among the editable notes of the store. Picking
 * a note saves the message and closes the dialog if that worked.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useTypingPause } from '../../foundation/searching/useTypingPause';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadMeeting } from '../records/meetingRecords';
import { editableNotesByRecency, keepShownOrder, noteMatchesQuery, searchTokensOf } from '../search/noteSearch';
import { AddToNoteDialog } from './AddToNoteDialog';
import { addMessageToNoteAsync } from './addMessageToNoteAsync';
import { LEAST_SERVER_QUERY, lookUpNotes } from './lookUpNotes';
import type { MessageNoteSource } from './messageToNoteContent';

interface AddToNoteModalProps {
  source: MessageNoteSource;
  onClose: () => void;
}

const MOST_SHOWN = 50;
const SEARCH_AFTER_MS = 300;

/** Dialog that adds a chat message to an existing note. */
export function AddToNoteModal({ source, onClose }: AddToNoteModalProps) {
  const dispatch: AppDispatch = useDispatch();
  const held = useSelector(({ aiNotepad }: RootState) => aiNotepad.meetings.byId);
  const [query, setQuery] = useState('');
  // A `query` of null differs from every real query, even the empty one, so the dialog shows a
  // search until the first answer.
  const [answer, setAnswer] = useState<{ query: string | null; ids: readonly string[] }>({ query: null, ids: [] });
  const [busyId, setBusyId] = useState<Id | null>(null);
  const isThere = useRef(true);
  useEffect(() => {
    // Set again here because React's strict mode runs the cleanup once and then the effect again
    // on the same ref.
    isThere.current = true;
    return () => {
      isThere.current = false;
    };
  }, []);

  const typed = query.trim();
  // Queries that are too short all become the empty one, so typing them doesn't start another
  // request.
  const serverQuery = typed.length >= LEAST_SERVER_QUERY ? typed : '';
  const atPause = useTypingPause(SEARCH_AFTER_MS);
  useEffect(() => {
    const lookUp = async (signal: AbortSignal) => {
      const ids = await dispatch(lookUpNotes(serverQuery));
      // A late answer to an aborted lookup must not replace that of a newer one.
      if (!signal.aborted) setAnswer({ query: serverQuery, ids });
    };
    atPause(lookUp, serverQuery ? SEARCH_AFTER_MS : 0);
  }, [dispatch, atPause, serverQuery]);

  const editable = useMemo(() => editableNotesByRecency(held.rows()), [held]);
  // Carries the order of the last render into the next, so that `keepShownOrder` can compare them.
  const shownIds = useRef<string[]>([]);
  const { ids, rows } = useMemo(() => {
    const terms = searchTokensOf(query);
    // The server also finds words in texts that this device hasn't loaded.
    const foundIds = new Set(serverQuery && serverQuery === answer.query ? answer.ids : []);
    const isFound = (note: NotepadMeeting) => noteMatchesQuery(note, terms) || foundIds.has(String(note.id));
    return keepShownOrder(shownIds.current, editable.filter(isFound).slice(0, MOST_SHOWN));
  }, [editable, query, serverQuery, answer]);
  shownIds.current = ids;

  async function pick(id: Id): Promise<void> {
    // A second pick would add the message twice or to two notes.
    if (busyId !== null) return;
    setBusyId(id);
    const isAdded = await dispatch(addMessageToNoteAsync(id, source));
    // The dialog may have been closed during the save, and `onClose` must not run for it again.
    if (!isThere.current) return;
    setBusyId(null);
    if (isAdded) onClose();
  }

  return (
    <AddToNoteDialog
      notes={rows}
      query={query}
      onQueryChange={setQuery}
      searching={answer.query !== serverQuery}
      busyId={busyId}
      onPick={(id) => void pick(id)}
      onCancel={onClose}
    />
  );
}
