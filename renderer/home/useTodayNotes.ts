import { useEffect, useMemo, useState } from 'react';
import { useSelector, useStore } from 'react-redux';
import { MINUTE_MS } from '../../common/durations';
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
/** The clocks of this computer and the server may differ by this much. */
const CLOCK_TOLERANCE_MS = 5 * MINUTE_MS;

interface Listed {
  notes: NotepadMeeting[];
  /** Time of the server's response. 0 for notes from the cache. */
  listedAt: number;
}

interface TodayNotesOptions {
  active: boolean;
  /** True when the user may use the notepad. */
  enabled: boolean;
  online: boolean;
}

/**
 * Adds notes that were created or changed after the list was loaded, for example a quick note, or the note that the user
 * has just left and that is still being saved. Older notes that the server hasn't listed were deleted on another device.
 */
function withNewerNotes({ notes, listedAt }: Listed, known: readonly NotepadMeeting[]): NotepadMeeting[] {
  const listedUntil = Math.max(listedAt - CLOCK_TOLERANCE_MS, ...notes.map(noteEditedAt));
  const newer = known.filter((note) => noteEditedAt(note) > listedUntil && !isLocalNoteId(note.id));
  return [...newer, ...notes.filter(({ id }) => !newer.some((note) => sameId(note.id, id)))];
}

/** Returns the notes for the Today panel. They come from the cache until the server has responded. */
export function useTodayNotes({ active, enabled, online }: TodayNotesOptions): NotepadMeeting[] {
  const { getState } = useStore<RootState>();
  const [listed, setListed] = useState<Listed>({ notes: [], listedAt: 0 });
  useEffect(() => {
    if (!active || !enabled) return;
    let isWanted = true;
    let hasResponse = false;
    const userId = currentNotesUserId(getState());
    const readKept = async () => {
      const { meetings } = await notesCache.read(userId ?? '');
      if (!isWanted || hasResponse) return;
      setListed((shown) => (shown.notes.length ? shown : { notes: pickRecentNotes(meetings), listedAt: 0 }));
    };
    const readListed = async () => {
      const { meetings } = await listMeetings(getState().auth.sessionId, { sort: 'edited', page: 1, limit: LISTED });
      hasResponse = true;
      if (isWanted) setListed({ notes: meetings, listedAt: Date.now() });
    };
    if (userId) readKept().catch((failure: unknown) => log.warn('[Today/notes] cache', failure));
    if (online) readListed().catch((failure: unknown) => log.warn('[Today/notes] list', failure));
    return () => {
      isWanted = false;
    };
  }, [active, enabled, online, getState]);
  const known = useSelector(({ aiNotepad }: RootState) => (active ? aiNotepad.meetings.byId : null));
  const latest = useMemo(
    () => pickRecentNotes(known ? withNewerNotes(listed, known.rows()) : listed.notes),
    [listed, known],
  );
  return enabled ? latest : [];
}
