import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { clipsReadiness } from './clipsReadiness';
import { type ClipTarget, captureRequested } from './clipsSlice';

/** Records a video for a chat or thread. Returns false if that isn't possible. */
export const startClipReplyAsync =
  (sendTo: ClipTarget): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { roomId } = sendTo;
    const { ready, ...flags } = clipsReadiness(getState);
    if (!ready || !Number.isSafeInteger(roomId) || roomId <= 0) {
      log.info('[clips/reply] ignored', { roomId, ...flags });
      return false;
    }
    dispatch(captureRequested({ action: 'clips.captureVideo', sendTo }));
    return true;
  };
