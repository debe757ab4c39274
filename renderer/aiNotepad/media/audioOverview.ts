/*
 * Requests the audio overview of a note, or looks up one that already exists, and records the
 * result in the store. Errors from the service are caught and logged here, so callers can't detect
 * them from the returned promise.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { audioOverviewFailed, audioOverviewGenerateStarted, audioOverviewReady } from '../aiNotepadSlice';
import { apiErrorMessage } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';

const TAG = '[aiNotepad/thunks.share]';

/** Asks the server for an audio overview of a note. A push event reports when the overview is ready. */
export const generateAudioOverview =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    dispatch(audioOverviewGenerateStarted({ meetingId }));
    const { sessionId } = getState().auth;
    if (!sessionId) {
      log.warn(TAG, 'No sessionId for audio overview generate');
      return;
    }
    try {
      await aiNotepadService.generateAudioOverview(sessionId, meetingId);
    } catch (failure) {
      log.error(TAG, failure);
      // The request may outlast the session, so the message is stored only if the user is still
      // signed in.
      if (stillSignedIn()) dispatch(audioOverviewFailed({ meetingId, message: apiErrorMessage(failure) }));
    }
  };

export const loadAudioOverviewAsync =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const { available, url } = await aiNotepadService.getAudioOverview(getState().auth.sessionId, meetingId);
      // An overview that isn't available yet leaves the store unchanged.
      if (available && url && stillSignedIn()) dispatch(audioOverviewReady({ meetingId, url }));
    } catch (failure) {
      // Unlike a failed generation, a failed lookup is only logged and puts no message in the
      // store.
      log.error(TAG, failure);
    }
  };
