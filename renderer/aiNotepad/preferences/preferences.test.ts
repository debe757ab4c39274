// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { preferencesLoaded } from '../aiNotepadSlice';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { grantCaptureConsent, loadPreferencesAsync, updatePreferenceAsync } from './preferenceThunks';

const { dispatch, getState } = store;
const shown = () => getState().aiNotepad.preferences;

beforeEach(() => {
  vi.restoreAllMocks();
  // Changes of preferences wait in a queue that preferenceThunks keeps in module variables,
  // together with the server's last known preferences. Both outlive a test, and the callback given
  // to `atSessionEnd` resets them.
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // The first change in each test remembers these values as the server's, to fall back on if
  // nothing better arrives.
  dispatch(preferencesLoaded({ notify_on_ready: true, default_language: 'en' }));
});

test('sends changes of preferences one after the other, and no response undoes a later change', async () => {
  const resolvers: Array<() => void> = [];
  // Each request stays open until the test calls its resolver, and is answered with nothing but
  // the patch it carried.
  const send = vi
    .spyOn(service, 'updatePreferences')
    .mockImplementation((_token, patch) => new Promise((resolve) => resolvers.push(() => resolve({ ...patch }))));
  const changes = ['de', 'fr'].map((default_language) => dispatch(updatePreferenceAsync('t', { default_language })));
  // The change to "fr" is already visible in the store, but its request waits for the end of the
  // one for "de".
  await vi.waitFor(() => expect(send).toHaveBeenCalledOnce());
  resolvers[0]?.();
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(2));
  // The answer to the first request says "de". It is remembered but not shown, because another
  // change is still queued.
  expect(shown()?.default_language).toBe('fr');
  resolvers[1]?.();
  await Promise.all(changes);
  // The last answer replaces the preferences as a whole, so `notify_on_ready`, which it lacks, is
  // gone.
  expect(shown()).toEqual({ default_language: 'fr' });
});

test('undoes the change of a preference if the server could not save it', async () => {
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  vi.spyOn(service, 'updatePreferences').mockRejectedValue(new Error('down'));
  vi.spyOn(service, 'getPreferences').mockResolvedValue({ notify_on_ready: true });
  await dispatch(updatePreferenceAsync('t', { notify_on_ready: false }));
  expect(toast).toHaveBeenCalledExactlyOnceWith('ai_notepad_preference_save_failed', 'error');
  // The language is missing because the state is what the server returned on reloading, not the
  // earlier state with one field turned back.
  expect(shown()).toEqual({ notify_on_ready: true });
});

test('undoes only the unsaved changes of preferences if the connection is lost', async () => {
  vi.spyOn(toasts, 'showToast').mockReturnValue('');
  vi.spyOn(service, 'getPreferences').mockRejectedValue(new Error('down'));
  vi.spyOn(service, 'updatePreferences')
    .mockResolvedValueOnce({ notify_on_ready: true, default_language: 'de' })
    .mockRejectedValue(new Error('down'));
  // Only the first change is saved, and its answer becomes the last known state. The other two
  // fail, and so does reloading, so after the third the language goes from "fr" back to "de", not
  // to the initial "en".
  const changes = [{ default_language: 'de' }, { notify_on_ready: false }, { default_language: 'fr' }];
  await Promise.all(changes.map((change) => dispatch(updatePreferenceAsync('t', change))));
  expect(shown()).toEqual({ notify_on_ready: true, default_language: 'de' });
});

test('keeps the user’s consent to recording if it could not be sent, and sends it at the next start', async () => {
  const send = vi.spyOn(service, 'updatePreferences').mockRejectedValueOnce(new Error('down'));
  await dispatch(grantCaptureConsent());
  expect(getState().aiNotepad.consentGranted).toBe(true);
  send.mockClear().mockResolvedValue({ capture_consent_granted: true });
  const unaware = { capture_consent_granted: false };
  // The server's answer denies the consent, but the stored key still marks it as unreported, so it
  // counts as granted and is sent again.
  await dispatch(loadPreferencesAsync('t', unaware));
  expect(getState().aiNotepad.consentGranted).toBe(true);
  expect(send).toHaveBeenCalledExactlyOnceWith('t', { capture_consent_granted: true });
  // The successful report has removed the key. From now on the server's answer decides, so a
  // consent it doesn't know is no longer assumed.
  await dispatch(loadPreferencesAsync('t', unaware));
  expect(getState().aiNotepad.consentGranted).toBe(false);
});
