import { useEffect, useState } from 'react';
import { useSelector, useStore } from 'react-redux';
import { currentNotesUserId } from '../aiNotepad/notesCache/currentNotesUserId';
import { notesCache } from '../aiNotepad/notesCache/notesCache';
import type { NotepadMeeting } from '../aiNotepad/records/meetingRecords';
import { listMeetings } from '../aiNotepad/service/operations/meetings';
import { log } from '../foundation/log/log';
import type { RootState } from '../foundation/store/store';
import { pickRecentNotes } from './rules/noteRules';

const LISTED = 10;

interface TodayNotesOptions {
  active: boolean;
  /** True when the user may use the notepad. */
  enabled: boolean;
  online: boolean;
}

/** Returns the notes for the Today panel. They come from the cache until the server has responded. */
export function useTodayNotes({ active, enabled, online }: TodayNotesOptions): NotepadMeeting[] {
  const { getState } = useStore<RootState>();
  const [notes, setNotes] = useState<NotepadMeeting[]>([]);
  const savedAt = useSelector(({ aiNotepad }: RootState) => aiNotepad.outbox.lastDrainAt);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again when a note is saved that the user has just left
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
      if (isWanted) setNotes(pickRecentNotes(meetings));
    };
    if (userId) readKept().catch((failure: unknown) => log.warn('[Today/notes] cache', failure));
    if (online) readListed().catch((failure: unknown) => log.warn('[Today/notes] list', failure));
    return () => {
      isWanted = false;
    };
  }, [active, enabled, online, savedAt, getState]);
  return enabled ? notes : [];
}
