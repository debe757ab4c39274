// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { KV } from '../foundation/KV';
import { platform } from '../foundation/platform/platform';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { settle } from '../foundation/testing/settle';
import * as push from '../realtime/pusher/notepadChannels';
import { bootstrapAiNotepadAsync } from './bootstrapAiNotepadAsync';
import { isZozuriArmed } from './meetingAssistant/session/startZozuriAsync';
import { selectConfigReceived, selectConsentNoticeOwed, selectRecordBlockReason } from './selectors/captureSelectors';
import { AiNotepadApiError } from './service/AiNotepadApiError';
import { aiNotepadService as service } from './service/aiNotepadService';

const { dispatch, getState } = store;
const config = { enabled: true, settings: { capture_enabled: true }, transcription: null };

/**
 * Empties the store before setting the credentials, so signing in the same user twice acts like a
 * restart: only what was stored outside the store survives.
 */
function signIn(currentUserId: number) {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: `t${currentUserId}`, currentUserId, isLoggedIn: true }));
}

beforeEach(() => {
  vi.restoreAllMocks();
  // Ends whatever the previous test left behind. One test leaves a start that never finishes, and
  // without this the next call would get that same promise back.
  endSession();
  localStorage.setItem('useAiNotepad', 'true');
  KV.AppConf = undefined;
  vi.spyOn(service, 'getPreferences').mockResolvedValue({ capture_consent_granted: true });
  signIn(7);
});

test("starting the notepad twice loads the configuration once, and subscribes once to changes of the user's notes", async () => {
  const tell = vi.spyOn(platform.ipc, 'send').mockReturnValue();
  const inbox = vi.spyOn(push, 'subscribeAiNotepadInbox').mockReturnValue(null);
  const read = vi.spyOn(service, 'getConfig').mockResolvedValue({
    ...config,
    transcription: { engine: 'cloud', relay: { url: 'wss://relay.example' } },
  });
  // Both calls are made before either is awaited, so the second finds the first still running.
  await Promise.all([dispatch(bootstrapAiNotepadAsync()), dispatch(bootstrapAiNotepadAsync())]);
  expect(read).toHaveBeenCalledOnce();
  expect(getState().aiNotepad).toMatchObject({ featureEnabled: true, config: config.settings, consentGranted: true });
  // The server sent only an engine and a relay address, so the protocol falls back to 1, and the
  // provider and reason to null.
  expect(tell).toHaveBeenCalledWith('zozuri:setTranscriptionEngine', {
    engine: 'cloud',
    provider: null,
    relay: { url: 'wss://relay.example', protocol: 1 },
    reason: null,
  });
  expect(inbox).toHaveBeenCalledExactlyOnceWith('7', null, expect.anything());
});

test("the notepad starts with the stored configuration and preferences while the server doesn't respond", async () => {
  const preferences = { consent_notice_required: true, capture_consent_granted: false };
  vi.spyOn(service, 'getPreferences').mockResolvedValue(preferences);
  vi.spyOn(service, 'getConfig').mockResolvedValue(config);
  await dispatch(bootstrapAiNotepadAsync());
  expect(selectConsentNoticeOwed(getState())).toBe(true);
  // Lets work that the start didn't wait for finish before the store is emptied.
  await settle();

  // Simulates a restart of the app.
  signIn(7);
  // Shows that the restart really emptied the store. The null expected below can therefore only
  // come from the stored copy, since the server doesn't answer.
  expect(selectRecordBlockReason(getState(), true)).toBe('ai_notepad_prefs_capture_disabled_admin');
  // This request never settles, so the start can't be awaited. The test waits for the state to
  // change instead.
  vi.spyOn(service, 'getConfig').mockReturnValue(new Promise(() => {}));
  void dispatch(bootstrapAiNotepadAsync());
  await vi.waitFor(() => expect(selectRecordBlockReason(getState(), true)).toBeNull());
  // The notice is still owed according to the stored preferences, while no configuration has been
  // received from the server.
  expect([selectConsentNoticeOwed(getState()), selectConfigReceived(getState())]).toEqual([true, false]);
});

test("loads the user's preferences again after a failed request, and then stops the detection of calls if it is turned off", async () => {
  // No earlier test signs in this user, so there are no stored preferences that could hide the
  // failed request.
  signIn(9);
  // Only these two functions are faked, so the retry waits for the test while other scheduling
  // goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.spyOn(service, 'getConfig').mockResolvedValue(config);
  vi.spyOn(service, 'getPreferences')
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue({ meeting_detection_enabled: false });
  await dispatch(bootstrapAiNotepadAsync());
  await settle();
  // While the preferences are unknown, the assistant starts anyway.
  expect(isZozuriArmed()).toBe(true);
  // Long enough for the first retry, which gets the second mocked answer with the detection turned
  // off.
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  await settle();
  expect(isZozuriArmed()).toBe(false);
});

test("disables the notepad when the server says that it isn't enabled", async () => {
  // This error is treated as an answer, not as a failed attempt, so the start finishes without
  // retries.
  vi.spyOn(service, 'getConfig').mockRejectedValue(new AiNotepadApiError('app_not_enabled', ''));
  await dispatch(bootstrapAiNotepadAsync());
  expect(getState().aiNotepad.featureEnabled).toBe(false);
});

test('if another user signs in while the notepad is starting, it starts only for the new user', async () => {
  // The promise runs its callback at once, so `respond` is the real resolver as soon as the mock
  // has been set up.
  let respond = (_: typeof config) => {};
  const read = vi.spyOn(service, 'getConfig').mockReturnValueOnce(new Promise((resolve) => (respond = resolve)));
  const inbox = vi.spyOn(push, 'subscribeAiNotepadInbox').mockReturnValue(null);
  const first = dispatch(bootstrapAiNotepadAsync());
  await vi.waitFor(() => expect(read).toHaveBeenCalledOnce());
  endSession();
  signIn(8);
  read.mockResolvedValue({ ...config, settings: { capture_enabled: false } });
  await dispatch(bootstrapAiNotepadAsync());
  // The first user's answer arrives only after the second user's start has finished, which is the
  // order that could overwrite the new settings.
  respond(config);
  await first;
  await settle();
  // The late answer had `capture_enabled: true`, so false proves that it was dropped.
  expect(getState().aiNotepad.config).toEqual({ capture_enabled: false });
  expect(inbox.mock.calls.map(([userId]) => userId)).toEqual(['8']);
});
