/*
 * Connects the host with the store while the component is mounted: quick notes are filed, and
 * links to notes are opened once the notepad is available. If the notepad is switched off for a
 * signed-in user, it offers their unsent notes instead.
 */
import { useCallback, useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import { openNoteLink } from '../links/noteLinks';
import { selectNotepadAvailable, selectNotepadSwitchedOff } from '../notepadSelectors';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { offerUnsentNotes } from '../outbox/offerUnsentNotes';
import { fileQuickNote } from './fileQuickNote';
import { listenForNoteLinks } from './listenForNoteLinks';
import { useQuickNoteFiling } from './useQuickNoteFiling';

/** Receives quick notes and links to notes from the host. Renders nothing. */
export function NotepadHostLink() {
  const dispatch = useDispatch<AppDispatch>();
  const available = useSelector(selectNotepadAvailable);
  const isOff = useSelector(selectNotepadSwitchedOff);
  const currentUserId = useSelector(currentNotesUserId);
  // Keeps its identity between renders, so that the hook that receives it doesn't see a new
  // function each time.
  const file = useCallback(
    (note: unknown, options: { available: boolean }) => dispatch(fileQuickNote(note, options)),
    [dispatch],
  );
  useQuickNoteFiling({ available, currentUserId, fileQuickNote: file });
  useEffect(() => {
    // The returned function is the effect's cleanup, which React calls when availability changes
    // or the component is removed.
    if (available) return listenForNoteLinks((noteId) => dispatch(openNoteLink(noteId)));
  }, [available, dispatch]);
  useEffect(() => {
    if (isOff && currentUserId) return dispatch(offerUnsentNotes());
  }, [isOff, currentUserId, dispatch]);
  return null;
}
