import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { zozuriModelStatusChanged } from '../../aiNotepadSlice';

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
