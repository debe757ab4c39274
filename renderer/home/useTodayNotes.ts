import { useEffect, useMemo, useState } from 'react';
import { useSelector, useStore } from 'react-redux';
import { currentNotesUserId } from '../aiNotepad/notesCache/currentNotesUserId';
import { isLocalNoteId } from '../aiNotepad/notesCache/noteKeys';
import { notesCache } from '../aiNotepad/notesCache/notesCache';
import type { NotepadMeeting } from '../aiNotepad/records/meetingRecords';
import { sameId } from '../aiNotepad/records/sameId';
import { listMeetings } from '../aiNotepad/service/operations/meetings';
import { log } from '../foundation/log/log';
import type { RootState } from '../foundation/store/store';
import { noteEditedAt, pickRecentNotes } from './rules/noteRules';

const LISTED = 10;

interface TodayNotesOptions {
  active: boolean;
  /** True when the user may use the notepad. */
  enabled: boolean;
  online: boolean;
}

/**
 * Adds notes that were created or changed after all listed ones, for example a quick note, or the note that the user has
 * just left and that is still being saved.
 */
function withNewerNotes(listed: readonly NotepadMeeting[], known: readonly NotepadMeeting[]): NotepadMeeting[] {
  const listedUntil = Math.max(0, ...listed.map(noteEditedAt));
  const newer = known.filter((note) => noteEditedAt(note) > listedUntil && !isLocalNoteId(note.id));
  return [...newer, ...listed.filter(({ id }) => !newer.some((note) => sameId(note.id, id)))];
}

/** Returns the notes for the Today panel. They come from the cache until the server has responded. */
export function useTodayNotes({ active, enabled, online }: TodayNotesOptions): NotepadMeeting[] {
  const { getState } = useStore<RootState>();
  const [notes, setNotes] = useState<NotepadMeeting[]>([]);
  useEffect(() => {
    if (!active || !enabled) return;
    let isWanted = true;
    let hasResponse = false;
    const userId = currentNotesUserId(getState());
    const readKept = async () => {
      const { meetings } = await notesCache.read(userId ?? '');
      if (isWanted && !hasResponse) setNotes((shown) => (shown.length ? shown : pickRecentNotes(meetings)));
    };
    const readListed = async () => {
      const { meetings } = await listMeetings(getState().auth.sessionId, { sort: 'edited', page: 1, limit: LISTED });
      hasResponse = true;
      if (isWanted) setNotes(meetings);
    };
    if (userId) readKept().catch((failure: unknown) => log.warn('[Today/notes] cache', failure));
    if (online) readListed().catch((failure: unknown) => log.warn('[Today/notes] list', failure));
    return () => {
      isWanted = false;
    };
  }, [active, enabled, online, getState]);
  const known = useSelector(({ aiNotepad }: RootState) => (active ? aiNotepad.meetings.byId : null));
  const latest = useMemo(() => pickRecentNotes(known ? withNewerNotes(notes, known.rows()) : notes), [notes, known]);
  return enabled ? latest : [];
}
