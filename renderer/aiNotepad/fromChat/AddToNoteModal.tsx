import { useEffect, useMemo, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useTypingPause } from '../../foundation/searching/useTypingPause';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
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
  const [answeredQuery, setAnsweredQuery] = useState<string | null>(null);
  const [busyId, setBusyId] = useState<Id | null>(null);
  const isThere = useRef(true);
  useEffect(() => {
    isThere.current = true;
    return () => {
      isThere.current = false;
    };
  }, []);

  const typed = query.trim();
  const serverQuery = typed.length >= LEAST_SERVER_QUERY ? typed : '';
  const atPause = useTypingPause(SEARCH_AFTER_MS);
  useEffect(() => {
    const lookUp = async (signal: AbortSignal) => {
      await dispatch(lookUpNotes(serverQuery));
      if (!signal.aborted) setAnsweredQuery(serverQuery);
    };
    atPause(lookUp, serverQuery ? SEARCH_AFTER_MS : 0);
  }, [dispatch, atPause, serverQuery]);

  const editable = useMemo(() => editableNotesByRecency(held.rows()), [held]);
  const shownIds = useRef<string[]>([]);
  const { ids, rows } = useMemo(() => {
    const terms = searchTokensOf(query);
    const found = editable.filter((note) => noteMatchesQuery(note, terms)).slice(0, MOST_SHOWN);
    return keepShownOrder(shownIds.current, found);
  }, [editable, query]);
  shownIds.current = ids;

  async function pick(id: Id): Promise<void> {
    if (busyId !== null) return;
    setBusyId(id);
    const isAdded = await dispatch(addMessageToNoteAsync(id, source));
    if (!isThere.current) return;
    setBusyId(null);
    if (isAdded) onClose();
  }

  return (
    <AddToNoteDialog
      notes={rows}
      query={query}
      onQueryChange={setQuery}
      searching={answeredQuery !== serverQuery}
      busyId={busyId}
      onPick={(id) => void pick(id)}
      onCancel={onClose}
    />
  );
}
