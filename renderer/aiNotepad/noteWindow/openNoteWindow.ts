/*
 * Fills the store of a note window in a fixed order: cached data first, then the note from the
 * server if the cache didn't have it, then the note is shown, and the settings come last. The
 * session is checked again after the waits, so that a sign-out meanwhile stops the remaining
 * steps.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { configLoaded, featureEnabledSet } from '../aiNotepadSlice';
import { loadNoteTemplates } from '../artifacts/loadNoteTemplates';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { showMeetingAsync } from '../list/showMeetingAsync';
import { hydrate } from '../notesCache/cacheThunks';
import { followOtherWindows } from '../realtime/followOtherWindows';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { aiNotepadService } from '../service/aiNotepadService';

const TAG = '[noteWindow/bootstrap]';

/** Loads the note and the settings, because the Redux store of a new window is empty. */
export const openNoteWindow =
  (noteId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { sessionId } = getState().auth;
    if (!sessionId) {
      log.warn(TAG, 'no session — nothing to open');
      return;
    }
    log.info(TAG, `opening note ${noteId}`);
    // Dispatched before the first wait, so it doesn't depend on how long the loading takes.
    dispatch(followOtherWindows());
    const stillSignedIn = whileSignedIn(getState);
    await dispatch(hydrate());
    if (!stillSignedIn()) return;
    // Runs after `hydrate`, so a note found in the cache needs no request here.
    if (!selectMeetingById(getState(), noteId)) await dispatch(loadMeetingAsync(sessionId, noteId));
    if (!stillSignedIn()) return;
    await dispatch(showMeetingAsync(sessionId, noteId, { outsideList: true }));
    // Not awaited, so the templates don't hold up the settings.
    void dispatch(loadNoteTemplates());
    // The note is already on display here, so a failed request for the settings is only logged.
    try {
      const config = await aiNotepadService.getConfig(sessionId);
      if (!config || !stillSignedIn()) return;
      if (config.settings) dispatch(configLoaded(config.settings));
      dispatch(featureEnabledSet(config.enabled));
    } catch (failure) {
      log.warn(TAG, 'config', failure);
    }
  };
