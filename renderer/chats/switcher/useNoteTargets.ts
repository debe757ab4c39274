/*
 * Merges the meetings in the Redux store with those in the notes cache into one list of targets.
 * The cache is read in an effect once the user has access to the notepad, and the list is rebuilt
 * when either source changes. Store rows go first in the merge, so they win over cached copies of
 * the same note.
 */
import { useEffect, useMemo, useState } from 'react';
import { useSelector, useStore } from 'react-redux';
import { currentNotesUserId } from '../../aiNotepad/notesCache/currentNotesUserId';
import type { NotepadMeeting } from '../../aiNotepad/records/meetingRecords';
import { selectNotepadAvailable } from '../../aiNotepad/selectors/selectNotepadAvailable';
import { log } from '../../foundation/log/log';
import type { RootState } from '../../foundation/store/store';
import type { SendTarget } from './switcherTargets';

type Note = Pick<NotepadMeeting, 'id' | 'title' | 'deleted_at' | 'updated_at' | 'has_ai_lifecycle'>;

/** Returns the notes that have a title and aren't deleted. If a note occurs twice, its first record is used. */
function collectNoteTargets(notes: Iterable<Note>): SendTarget[] {
  const byId = new Map<string, Note>();
  for (const note of notes) if (!byId.has(String(note.id))) byId.set(String(note.id), note);
  return [...byId].flatMap(([noteId, note]): SendTarget | never[] => {
    const name = note.title?.trim();
    // The filter runs after the merge. A store record with `deleted_at` first claims its ID and
    // then drops out here, so an older cached copy can't bring the note back.
    if (!name || note.deleted_at) return [];
    return {
      key: `note:${noteId}`,
      kind: 'note',
      noteId,
      meetingNote: note.has_ai_lifecycle !== false,
      name,
      photo: null,
      unread: false,
      lastAt: Date.parse(note.updated_at ?? '') || 0,
    };
  });
}

/**
 * One shared array, so users without access get the same reference on each render.
 */
const none: readonly SendTarget[] = [];

async function loadCachedNotes(userId: string): Promise<readonly Note[]> {
  const { notesCache } = await import('../../aiNotepad/notesCache/notesCache');
  return (await notesCache.read(userId)).meetings;
}

/** Returns the notes that are loaded on this device. `hasNotes` is false for users without access to the notepad. */
export function useNoteTargets(): { hasNotes: boolean; notes: readonly SendTarget[] } {
  const { getState } = useStore<RootState>();
  const hasNotes = useSelector(selectNotepadAvailable);
  const byId = useSelector(({ aiNotepad }: RootState) => aiNotepad.meetings.byId);
  const [kept, setKept] = useState<readonly Note[]>([]);
  useEffect(() => {
    const userId = hasNotes && currentNotesUserId(getState());
    if (!userId) return;
    // The cleanup clears this flag, so a slow cache read can't set state after an unmount or after
    // access has changed.
    let isShown = true;
    loadCachedNotes(userId).then(
      (notes) => isShown && setKept(notes),
      (failure: unknown) => log.warn('[QuickSwitcher/notes]', failure),
    );
    return () => {
      isShown = false;
    };
  }, [hasNotes, getState]);
  const notes = useMemo(
    () => (hasNotes ? collectNoteTargets([...byId.rows(), ...kept]) : none),
    [hasNotes, byId, kept],
  );
  return { hasNotes, notes };
}
