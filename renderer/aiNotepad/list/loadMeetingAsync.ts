import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingPushed } from '../aiNotepadSlice';
import { cacheDetail } from '../notesCache/cacheThunks';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';

/** Loads a note with its text. Never rejects. */
export const loadMeetingAsync =
  (token: Token, id: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const meeting = await aiNotepadService.getMeeting(token, id);
      if (!meeting || !stillSignedIn()) return;
      // The note may have been opened from elsewhere, so it isn't added to the current list.
      dispatch(meetingPushed({ meeting, created: false }));
      void dispatch(cacheDetail(meeting));
    } catch (failure) {
      log.error('[aiNotepad/loadMeeting]', failure);
    }
  };
