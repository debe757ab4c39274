import type { RootState } from '../../foundation/store/store';
import { selectRecorderDefaultVisibility, selectRecorderUploadBySavedPath } from '../../recorder/recorderSelectors';
import type { RecordingVisibility } from '../../recorder/service/recorderRecords';
import type { ForwardSource } from './forwardState';

export const selectForward = (state: RootState) => state.messageActions.forward;

/**
 * Returns who can open the recording once it is uploaded. Null when this is unknown, or when something else is sent.
 */
function forwardVisibility(state: RootState, source: ForwardSource): RecordingVisibility | null {
  if (source.kind === 'recording') return source.visibility ?? null;
  if (source.kind !== 'capture' || source.media !== 'video') return null;
  const upload = selectRecorderUploadBySavedPath(state, source.savedPath);
  return upload?.visibility ?? selectRecorderDefaultVisibility(state) ?? 'private';
}

export function selectForwardVisibility(state: RootState): RecordingVisibility | null {
  const forward = selectForward(state);
  return forward && forwardVisibility(state, forward.source);
}
