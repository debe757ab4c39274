import { createAsyncThunk } from '@reduxjs/toolkit';
import { log } from '../../foundation/log/log';
import { persistentStorage } from '../../foundation/session/persistentStorage';
import { atSessionEnd, selectAccountKey, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { showToast } from '../../foundation/utils/showToast';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { consentGrantedSet, preferencesLoaded, preferenceUpdated } from '../aiNotepadSlice';
import { cacheSettings } from '../notesCache/cacheThunks';
import type { NotepadPreferences } from '../records/settingsRecords';
import { selectNotepadPreferences } from '../selectors/captureSelectors';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';
import { parseNotepadPreferences } from '../service/parseSettings';

const unreported = ['user_id', 'business_id'];

/**
 * Loads the user's notepad preferences. `known` contains them if the app has already received them with another
 * response.
 */
export const loadPreferencesAsync =
  (token: Token, known?: unknown): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const preferences = known ? parseNotepadPreferences(known) : await aiNotepadService.getPreferences(token);
      if (!preferences || !stillSignedIn()) return;
      dispatch(preferencesLoaded(preferences));
      dispatch(consentGrantedSet(preferences.capture_consent_granted === true || isConsentUnreported(getState())));
      dispatch(cacheSettings());
      await dispatch(reportConsent());
    } catch (failure) {
      log.error('[aiNotepad/loadPreferences]', failure);
    }
  };

/**
 * The request for the latest change. The next change waits for its end, so that the server receives all changes in
 * order.
 */
let lastChange: Promise<void> = Promise.resolve();
/** The server's preferences while the user's changes are being sent. Null when no change is left. */
let savedPreferences: NotepadPreferences | null = null;
atSessionEnd(() => {
  lastChange = Promise.resolve();
  savedPreferences = null;
});

/** Sends a change. Returns the server's preferences, or nothing if the server can't be reached. */
const sendChange =
  (token: Token, patch: Partial<NotepadPreferences>): AppThunk<Promise<NotepadPreferences | null | undefined>> =>
  async (_dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const preferences = await aiNotepadService.updatePreferences(token, patch);
      if (!preferences) throw new Error('no answer');
      for (const field of Object.keys(patch))
        if (!unreported.includes(field)) trackAnalyticsEvent({ event: 'preference_changed', field });
      return preferences;
    } catch (failure) {
      log.error('[aiNotepad/updatePreference]', failure);
      if (!stillSignedIn()) return undefined;
      showToast('ai_notepad_preference_save_failed', 'error');
      return aiNotepadService.getPreferences(token).catch(() => undefined);
    }
  };

/**
 * Changes a preference. The change is shown at once. If saving it fails, the server's preferences are loaded and
 * replace it, or the last known ones if the server can't be reached.
 */
export const updatePreferenceAsync =
  (token: Token, patch: Partial<NotepadPreferences>): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    savedPreferences ??= selectNotepadPreferences(getState());
    dispatch(preferenceUpdated(patch));
    const change = lastChange.then(async () => {
      if (!stillSignedIn()) return;
      const saved = await dispatch(sendChange(token, patch));
      if (!stillSignedIn()) return;
      savedPreferences = saved ?? savedPreferences;
      // The server's preferences don't include changes that are still waiting. So they are shown after the last one.
      if (lastChange !== change || !savedPreferences) return;
      dispatch(preferencesLoaded(savedPreferences));
      dispatch(cacheSettings());
      savedPreferences = null;
    });
    lastChange = change;
    return change;
  };

/** Storage key that exists until the server has received the user's consent to being recorded. */
const unreportedConsentKey = (state: RootState) => `notepadConsentUntold:${selectAccountKey(state)}`;
const isConsentUnreported = (state: RootState) => persistentStorage.getItem(unreportedConsentKey(state)) !== null;

/**
 * Tells the server that the user has agreed to be recorded. Otherwise, the server would reject the user's recordings,
 * and the app would ask the user again.
 */
export const reportConsent = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  if (!isConsentUnreported(getState())) return;
  const key = unreportedConsentKey(getState());
  try {
    const patch = { capture_consent_granted: true };
    if (!(await aiNotepadService.updatePreferences(getState().auth.sessionId, patch))) return;
    trackAnalyticsEvent({ event: 'consent_acknowledged' });
  } catch (failure) {
    log.error('[aiNotepad/grantCaptureConsent]', failure);
    if (!isRefused(failure)) return;
  }
  persistentStorage.removeItem(key);
};

/** Stores that the user has read the company's notice about recording, and agrees to be recorded. */
export const grantCaptureConsent = createAsyncThunk<void, void, { state: RootState; dispatch: AppDispatch }>(
  'aiNotepad/grantCaptureConsent',
  async (_, { dispatch, getState }) => {
    dispatch(consentGrantedSet(true));
    dispatch(cacheSettings());
    persistentStorage.setItem(unreportedConsentKey(getState()), 'true');
    await dispatch(reportConsent());
  },
);
