/*
 * Sends changed recorder preferences to the server and puts the values from its response, not the
 * requested ones, into the store. The promise tells the caller whether the server has accepted
 * them. After the request, the code checks that the same session is still active before it touches
 * the store or shows a toast.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { sessionTokenOf } from '../recorderChecks';
import { normalizeVisibility, recorderErrorMessage } from '../recorderLabels';
import { preferencesUpdated } from '../recorderSlice';
import { recorderService } from '../service/recorderService';
import type { PreferenceChanges } from '../service/sharingCalls';

export const updateRecorderPreferencesAsync =
  (changes: PreferenceChanges): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const token = sessionTokenOf(getState);
    if (!token) return false;
    const stillSignedIn = whileSignedIn(getState);
    try {
      const saved = await recorderService.updatePreferences(token, changes);
      // The server has saved the changes, so the result is true, but the values must not get into
      // the state of another session.
      if (!stillSignedIn()) return true;
      // A missing `default_transcribe` counts as true, whereas the other two flags are false
      // unless the server sends true.
      dispatch(
        preferencesUpdated({
          defaultVisibility: normalizeVisibility(saved.default_visibility),
          ownDefaultVisibility: normalizeVisibility(saved.own_default_visibility),
          defaultTranscribe: saved.default_transcribe !== false,
          notifyFirstView: saved.notify_first_view === true,
          visibilityEnforced: saved.visibility_enforced === true,
        }),
      );
      showToast('recorder_preferences_saved', 'success');
      return true;
    } catch (failure) {
      log.error('[recorder/preferences]', failure);
      if (stillSignedIn()) showToast(recorderErrorMessage(failure) ?? 'recorder_preferences_failed', 'error');
      return false;
    }
  };
