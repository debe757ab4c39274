import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { isAppOff, isMissingOrForbidden } from '../../server/isMissingOrForbidden';
import { meetingPushed } from '../aiNotepadSlice';
import { cacheDetail } from '../notesCache/cacheThunks';
import { removeUnavailableNote } from '../realtime/removeUnavailableNote';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';

/**
 * Loads a note with its text. If the server no longer gives the user access to the note, removes it from the app. Never
 * rejects.
 */
export const loadMeetingAsync =
  (token: Token, id: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const meeting = await aiNotepadService.getMeeting(token, id);
      if (!meeting || !stillSignedIn()) return;
      // Doesn't add the note to the visible list. It may not belong there, for example if it was opened through a link.
      dispatch(meetingPushed({ meeting, created: false }));
      void dispatch(cacheDetail(meeting));
    } catch (failure) {
      log.error('[aiNotepad/loadMeeting]', failure);
      // The push event about the loss may have been missed, for example while the user was offline.
      if (stillSignedIn() && isMissingOrForbidden(failure) && !isAppOff(failure)) dispatch(removeUnavailableNote(id));
    }
  };
