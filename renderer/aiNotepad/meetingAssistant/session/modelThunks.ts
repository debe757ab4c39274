import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { atSessionEnd, whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { zozuriModelProgress, zozuriModelStatusChanged } from '../../aiNotepadSlice';

/** Functions that stop listening to the host's reports about the transcription model. */
let listening: Array<() => void> = [];
atSessionEnd(() => {
  for (const stop of listening) stop();
  listening = [];
});

/**
 * Shows the state of the transcription model until the sign-out. A download continues even after the user has turned
 * off the meeting assistant.
 */
export const followTranscriptionModel = (): AppThunk => (dispatch) => {
  if (listening.length > 0) return;
  listening = [
    platform.zozuri.onModelStatus(({ state, version, error, retryable }) =>
      dispatch(
        zozuriModelStatusChanged({
          state: state === 'not-downloaded' ? 'unknown' : state,
          ...(version !== undefined && { version }),
          ...(error !== undefined && { error }),
          ...(retryable !== undefined && { retryable }),
        }),
      ),
    ),
    platform.zozuri.onModelProgress((progress) => dispatch(zozuriModelProgress(progress))),
  ];
};

/** Downloads the transcription model again after a failure. The host reports the progress in separate events. */
export const retryModelDownloadAsync = (): AppThunk<Promise<void>> => async () => {
  log.info('[zozuri/model] retry download requested');
  const { ok, error } = await platform.zozuri.ensureModel();
  if (!ok) log.warn(`[zozuri/model] retry failed — ${error || 'unknown error'}`);
};

/**
 * Downloads the transcription model, so that a running recording can be transcribed. Returns true when the model is
 * ready.
 */
export const downloadTranscriptionModelAsync = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  log.info('[zozuri/model] download the transcription model');
  const stillSignedIn = whileSignedIn(getState);
  const response = await platform.zozuri.retryTranscription();
  const error = response.error || 'unknown error';
  if (!response.ok) log.warn(`[zozuri/model] the model is still not here — ${error}`);
  if (stillSignedIn())
    dispatch(zozuriModelStatusChanged(response.ok ? { state: 'ready' } : { state: 'error', error, retryable: true }));
  return response.ok;
};
