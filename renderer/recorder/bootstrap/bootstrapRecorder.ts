/*
 * Loads the recorder's configuration into the store and, if the recorder is enabled, connects it
 * to push events and resumes pending jobs. A call runs through `boot` to `readConfig`, which sends
 * a request only if the server's first response has no usable section. A module variable holds the
 * running promise, so that further calls can join it. After waiting, `boot` checks that the user
 * is still signed in before it changes any state.
 */
import { selectBootstrapAppConfig } from '../../bootstrap/bootstrapSelectors';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { retryWithBackoff } from '../../server/transport/retryWithBackoff';
import { sessionTokenOf } from '../recorderChecks';
import { selectRecorderGate } from '../recorderSelectors';
import { configLoaded, featureEnabledSet } from '../recorderSlice';
import { resumePendingJobs } from '../resumePendingJobs';
import { disabledRecorder, parseRecorderConfig } from '../service/recorderConfig';
import type { RecorderConfig } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';
import { toRecorderCapabilities, toRecorderPreferences, toRecorderSettings } from './recorderConfigRecords';
import { subscribeRecorderRealtime } from './subscribeRecorderRealtime';

let recorderBootstrapInFlight: Promise<void> | null = null;
// Otherwise, a user who signs in while the previous session's request is still running would join
// that run, whose result is dropped.
atSessionEnd(() => {
  recorderBootstrapInFlight = null;
});

/**
 * Returns the recorder's configuration, which is usually part of the server's first response. Older servers need a
 * separate request.
 */
const readConfig =
  (stillSignedIn: () => boolean): AppThunk<Promise<RecorderConfig | undefined>> =>
  async (dispatch, getState) => {
    // Null means that the user has no recorder. Undefined means that the response said nothing
    // about it, so the server must be asked.
    const section = selectBootstrapAppConfig('recorder')(getState());
    if (section === null) return disabledRecorder;
    const known = section === undefined ? undefined : parseRecorderConfig({ recorder: section });
    if (known) return known;
    return retryWithBackoff({
      attempt: () => recorderService.getConfig(sessionTokenOf(getState)),
      stillWanted: stillSignedIn,
      onFailure: (failure, number) => log.warn(`[recorder/bootstrap] getConfig failed (attempt ${number})`, failure),
      // Starts over only while it's still unknown whether the user has the recorder, so an answer
      // that has arrived in the meantime is kept.
      reprobe: () => {
        if (selectRecorderGate(getState()) === null) void dispatch(bootstrapRecorder());
      },
    });
  };

const boot = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  if (!AppNav.Get().useClips || !stillSignedIn()) return;
  try {
    const config = await dispatch(readConfig(stillSignedIn));
    if (!stillSignedIn()) return;
    // Without a configuration the state becomes null, "unknown", and not false, which would say
    // that the user has no recorder.
    if (!config) {
      dispatch(featureEnabledSet(null));
      return;
    }
    const { enabled, settings, preferences, capabilities } = config;
    dispatch(featureEnabledSet(enabled));
    platform.ipc.send('tray:clips-enabled', enabled);
    dispatch(
      configLoaded({
        settings: settings && toRecorderSettings(settings),
        preferences: preferences && toRecorderPreferences(preferences),
        capabilities: capabilities && toRecorderCapabilities(capabilities),
      }),
    );
    if (enabled) {
      // Resumed uploads wait for a final status that arrives as a push event, so the subscription
      // comes first.
      dispatch(subscribeRecorderRealtime());
      dispatch(resumePendingJobs());
    }
    const upload = capabilities?.upload;
    log.info(`[recorder/bootstrap] config loaded — recorder.enabled=${enabled} upload=${upload}`);
  } catch (failure) {
    log.error('[recorder/bootstrap] failed', failure);
    if (stillSignedIn()) dispatch(featureEnabledSet(null));
  }
};

/** Loads whether the user has the recorder, and what they may do with it. Simultaneous calls share one request. */
export const bootstrapRecorder = (): AppThunk<Promise<void>> => (dispatch) => {
  if (recorderBootstrapInFlight) return recorderBootstrapInFlight;
  const running = dispatch(boot()).finally(() => {
    // After a sign-out, the variable may already hold the run of the next session. The comparison
    // keeps an older run from clearing it.
    if (recorderBootstrapInFlight === running) recorderBootstrapInFlight = null;
  });
  recorderBootstrapInFlight = running;
  return running;
};
