/*
 * Starts the notepad after sign-in and keeps it up to date after a reconnect. A start first fills
 * the store from the local cache, then applies the configuration, loads the preferences, and
 * finally starts the meeting assistant and subscribes to the user's inbox. If the configuration
 * can't be loaded, the start goes on with what the cache provided. The module variable `running`
 * lets simultaneous calls share one start, and is cleared when the session ends so that the next
 * user gets a new one.
 */
import { selectBootstrapAppConfig } from '../bootstrap/bootstrapSelectors';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import { AppNav } from '../foundation/session/AppNav';
import { atSessionEnd, startSessionTimer, whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { retryDelaySeconds } from '../foundation/utils/timing';
import { onRealtime } from '../realtime/featureHooks';
import { isAppClosed } from '../server/isMissingOrForbidden';
import { retryWithBackoff } from '../server/transport/retryWithBackoff';
import { configLoaded, featureEnabledSet, transcriptionEngineLoaded } from './aiNotepadSlice';
import { resendPendingMeetings } from './meetingAssistant/handover/submitMeeting';
import { followPreferences, isZozuriArmed, startZozuriAsync } from './meetingAssistant/session/startZozuriAsync';
import { selectConfigReceived, selectFeatureEnabled, selectNotepadPreferences } from './notepadSelectors';
import { hydrate } from './notesCache/cacheThunks';
import { drain } from './outbox/drain';
import { loadPreferencesAsync } from './preferences/preferenceThunks';
import { followOtherWindows } from './realtime/followOtherWindows';
import { subscribeAiNotepadInbox } from './realtime/notepadInbox';
import type { NotepadConfig, NotepadSettings, TranscriptionSettings } from './records/settingsRecords';
import { aiNotepadService } from './service/aiNotepadService';
import { parseNotepadConfig } from './service/parseSettings';

const TAG = '[aiNotepad/bootstrap]';

type Config = Omit<NotepadConfig, 'settings'> & { settings: NotepadSettings | null };
/**
 * Stands for "the notepad is turned off". Its null `settings` leave the settings in the store as
 * they are when it is applied.
 */
const disabled: Config = { enabled: false, settings: null, transcription: null };

/**
 * Returns the notepad's configuration, which is usually part of the bootstrap response. Older servers need a separate
 * request.
 */
const readConfig =
  (
    section: { config?: unknown } | null | undefined,
    stillSignedIn: () => boolean,
  ): AppThunk<Promise<Config | undefined>> =>
  async (dispatch, getState) => {
    // Null and undefined differ here: null means that the notepad isn't available to this user,
    // while undefined means that the bootstrap response said nothing, so the server has to be
    // asked.
    if (section === null) return disabled;
    const known = section && parseNotepadConfig({ ai_notepad: section.config });
    if (known) return known;
    const ask = () =>
      aiNotepadService.getConfig(getState().auth.sessionId).catch((failure) => {
        // Returned as a normal result, because an error would make `retryWithBackoff` try again
        // although the server has given a clear answer.
        if (isAppClosed(failure)) return disabled;
        throw failure;
      });
    return retryWithBackoff<Config | undefined>({
      attempt: ask,
      stillWanted: stillSignedIn,
      onFailure: (failure, number) => log.error(`${TAG} getConfig failed (attempt ${number})`, failure),
      reprobe: () => {
        // Runs the entire start again, not just this request, since the steps after it depend on
        // the configuration. It is skipped if a configuration has been received in the meantime.
        if (!selectConfigReceived(getState())) void dispatch(bootstrapAiNotepadAsync());
      },
    });
  };

function sendEngineSettings(transcription: TranscriptionSettings | null): void {
  const relay = transcription?.relay;
  // A failure to reach the main process is only logged. If it were thrown, `applyConfig` would
  // stop before it sets whether the feature is enabled.
  try {
    platform.ipc.send(
      'zozuri:setTranscriptionEngine',
      transcription && {
        engine: transcription.engine,
        provider: transcription.provider ?? null,
        relay: relay ? { url: relay.url, protocol: relay.protocol ?? 1 } : null,
        reason: transcription.reason ?? null,
      },
    );
  } catch (failure) {
    log.error('[aiNotepad/transcription] engine push failed', failure);
  }
}

const applyConfig =
  ({ enabled, settings, transcription }: Config): AppThunk =>
  (dispatch) => {
    if (settings) dispatch(configLoaded(settings));
    dispatch(transcriptionEngineLoaded(transcription));
    sendEngineSettings(transcription);
    dispatch(featureEnabledSet(enabled));
    log.info(`${TAG} config loaded — ai_notepad.enabled=${enabled}`);
  };

/**
 * Starts the meeting assistant. After an offline start, the user may already have recorded a meeting that couldn't be
 * saved, so it is saved now.
 */
const startAssistant = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  // Has to be read before `startZozuriAsync`, which may change it. True means that the assistant
  // was already usable before this start, so there may be meetings to send.
  const wasInUse = isZozuriArmed();
  await dispatch(startZozuriAsync());
  if (wasInUse && stillSignedIn() && selectConfigReceived(getState())) await dispatch(resendPendingMeetings());
};

/**
 * Loads the user's preferences again after a failed request. Until then, the app doesn't know whether the user has
 * turned off the detection of calls.
 */
const loadPreferencesLater =
  (failures = 1): AppThunk =>
  (dispatch, getState) =>
    startSessionTimer('notepad preferences', retryDelaySeconds(failures) * 1000, async () => {
      const stillSignedIn = whileSignedIn(getState);
      await dispatch(loadPreferencesAsync(getState().auth.sessionId));
      if (!stillSignedIn()) return;
      dispatch(selectNotepadPreferences(getState()) ? followPreferences() : loadPreferencesLater(failures + 1));
    });

/**
 * Starts the notepad. Each step checks whether the user is still signed in, because loading the configuration can take
 * half a minute.
 */
const boot = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { useAiNotepad } = AppNav.Get();
  log.info(`${TAG} useAiNotepad=${useAiNotepad}`);
  if (!useAiNotepad) {
    log.info(`${TAG} flag OFF — skip`);
    return;
  }
  const stillSignedIn = whileSignedIn(getState);
  const { sessionId, currentUserId } = getState().auth;
  if (!sessionId) {
    log.error(`${TAG} sessionId missing — cannot bootstrap`);
    return;
  }
  log.info(`${TAG} starting`);
  dispatch(followOtherWindows());
  // Awaited before the configuration is requested, so the stored settings and preferences are
  // usable even if the server never responds. The outbox is drained only after this, and without
  // holding up the start.
  await dispatch(hydrate());
  if (!stillSignedIn()) return;
  void dispatch(drain());
  const section = selectBootstrapAppConfig('ai_notepad')(getState());
  try {
    const config = await dispatch(readConfig(section, stillSignedIn));
    if (!stillSignedIn()) return;
    if (config) dispatch(applyConfig(config));
  } catch (failure) {
    // The start continues after this, so an offline user can still work with the stored settings.
    log.error(`${TAG} getConfig failed`, failure);
  }
  // `applyConfig` has already turned the feature off at this point. Preferences, assistant and
  // inbox are of no use to this user.
  if (section === null) {
    log.info(`${TAG} done — not available for this person`);
    return;
  }
  await dispatch(loadPreferencesAsync(sessionId, section?.preferences));
  if (!stillSignedIn()) return;
  if (!selectNotepadPreferences(getState())) dispatch(loadPreferencesLater());
  // Not awaited, so a slow start of the assistant doesn't delay the inbox subscription.
  void dispatch(startAssistant());
  if (currentUserId) dispatch(subscribeAiNotepadInbox(String(currentUserId)));
  else log.error(`${TAG} currentUserId missing — inbox not subscribed`);
  log.info(`${TAG} done`);
};

/** Loads changes that were missed while the push channel was disconnected. */
const catchUp = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  if (!selectFeatureEnabled(getState())) return;
  const stillSignedIn = whileSignedIn(getState);
  const { notepadReconnectedAsync } = await import('./outbox/notepadReconnectedAsync');
  // Checked again because the user may have signed out while the module was being imported.
  if (stillSignedIn()) await dispatch(notepadReconnectedAsync());
};
onRealtime('appsStale', catchUp);

/**
 * The start in progress, or null. It is shared by callers until it settles.
 */
let running: Promise<void> | null = null;
atSessionEnd(() => {
  running = null;
});

/** Starts the notepad after sign-in. While it is starting, further calls return the same promise. */
export const bootstrapAiNotepadAsync = (): AppThunk<Promise<void>> => (dispatch) => {
  if (running) return running;
  const started = dispatch(boot()).finally(() => {
    // A start can outlive its session. If user 7's start ends after user 8 has signed in,
    // `running` already holds user 8's promise, and clearing it would allow a second start
    // alongside it.
    if (running === started) running = null;
  });
  running = started;
  return started;
};
