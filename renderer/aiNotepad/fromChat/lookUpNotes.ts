import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { meetingPushed } from '../aiNotepadSlice';
import { aiNotepadService } from '../service/aiNotepadService';

const PAGE_SIZE = 20;
/** The server only searches for texts of at least this length. */
export const LEAST_SERVER_QUERY = 2;

/**
 * Loads the notes that match a search text, or those edited last, and returns their IDs. The notes aren't added to the
 * list in the panel. Never rejects.
 */
export const lookUpNotes =
  (query: string): AppThunk<Promise<string[]>> =>
  async (dispatch, getState) => {
    const { sessionId } = getState().auth;
    if (!sessionId || getState().navigation.isOnline === false) return [];
    const stillSignedIn = whileSignedIn(getState);
    try {
      const search = query.length >= LEAST_SERVER_QUERY ? { q: query } : {};
      const asked = { page: 1, perPage: PAGE_SIZE, sort: 'edited', ...search };
      const { meetings } = await aiNotepadService.listMeetings(sessionId, asked);
      if (!stillSignedIn()) return [];
      for (const meeting of meetings) dispatch(meetingPushed({ meeting, created: false }));
      return meetings.map(({ id }) => String(id));
    } catch (failure) {
      log.error('[aiNotepad/lookUpNotes]', failure);
      return [];
    }
  };
