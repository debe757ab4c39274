/*
 * Asks the server where a meeting's recording is and puts one of three outcomes into the store:
 * the URL, a mark that the recording is gone, or a failed load. An answer that arrives after the
 * session has ended changes nothing.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingAudioLoadFailed, setMeetingAudioPurged, setMeetingAudioUrl } from '../aiNotepadSlice';
import { aiNotepadService } from '../service/aiNotepadService';
import { toNotepadApiError } from '../service/toNotepadApiError';

/** Loads the URL of a meeting's recording, or marks the recording as deleted if the server no longer has it. */
export const loadAudioUrlAsync =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const { url } = await aiNotepadService.getAudioUrl(getState().auth.sessionId, meetingId);
      if (stillSignedIn()) dispatch(setMeetingAudioUrl({ meetingId, url }));
    } catch (failure) {
      if (!stillSignedIn()) return;
      const { status = 0 } = toNotepadApiError(failure, 'getAudioUrl');
      // 404 and 410 are a final answer, so they aren't logged as errors. Other statuses, such as
      // 500, and failures without a status, which become 0, are stored as a failed load.
      if ([404, 410].includes(status)) {
        dispatch(setMeetingAudioPurged(meetingId));
        return;
      }
      log.error('[aiNotepad/realtime] loadAudioUrl failed', failure);
      dispatch(meetingAudioLoadFailed(meetingId));
    }
  };
