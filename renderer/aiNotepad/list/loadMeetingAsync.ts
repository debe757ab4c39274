import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingUpserted } from '../aiNotepadSlice';
import { cacheDetail } from '../notesCache/cacheThunks';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';

/** Reads one note with its text. It never rejects. */
export const loadMeetingAsync =
  (token: Token, id: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const meeting = await aiNotepadService.getMeeting(token, id);
      if (!meeting || !stillSignedIn()) return;
      dispatch(meetingUpserted(meeting));
      void dispatch(cacheDetail(meeting));
    } catch (failure) {
      log.error('[aiNotepad/loadMeeting]', failure);
    }
  };
