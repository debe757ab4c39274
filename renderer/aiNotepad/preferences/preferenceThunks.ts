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
let waiting = 0;
/** The preferences without the changes that the server hasn't saved yet. */
let savedPreferences: NotepadPreferences | null = null;
atSessionEnd(() => {
  lastChange = Promise.resolve();
  waiting = 0;
});

const sendChange =
  (token: Token, patch: Partial<NotepadPreferences>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // Ignores the server's response while the user's later changes are still waiting, because the response doesn't
    // include them.
    const show = (preferences: NotepadPreferences) => {
      if (!stillSignedIn()) return;
      savedPreferences = preferences;
      if (waiting > 1) return;
      dispatch(preferencesLoaded(preferences));
      dispatch(cacheSettings());
    };
    try {
      const preferences = await aiNotepadService.updatePreferences(token, patch);
      if (!preferences) throw new Error('no answer');
      show(preferences);
      for (const field of Object.keys(patch))
        if (!unreported.includes(field)) trackAnalyticsEvent({ event: 'preference_changed', field });
    } catch (failure) {
      log.error('[aiNotepad/updatePreference]', failure);
      if (!stillSignedIn()) return;
      showToast('ai_notepad_preference_save_failed', 'error');
      const kept = (await aiNotepadService.getPreferences(token).catch(() => undefined)) ?? savedPreferences;
      if (kept) show(kept);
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
    if (waiting === 0) savedPreferences = selectNotepadPreferences(getState());
    dispatch(preferenceUpdated(patch));
    waiting += 1;
    lastChange = lastChange
      .then(() => (stillSignedIn() ? dispatch(sendChange(token, patch)) : undefined))
      .finally(() => {
        if (stillSignedIn()) waiting -= 1;
      });
    return lastChange;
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
