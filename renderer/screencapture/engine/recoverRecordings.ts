import { currentAccountKey } from '../../composer/unsent/composerDb';
import { log } from '../../foundation/log/log';
import { showToast } from '../../foundation/utils/showToast';
import { showInFolder } from '../captureSavedToast';
import { ownRecordings } from './RecordingWriter';
import { saveRecording } from './saveRecording';
import { isStaged } from './stageVideo';
import { deleteStoredVideo, listUnsavedRecordings } from './unsavedRecordings';

/**
 * Milliseconds for which the notification about a recovered recording stays visible, so that the user has time to open
 * the file.
 */
const NOTICE_MS = 20_000;

/**
 * Saves recordings that were interrupted when the app closed or crashed. If saving fails, the next start tries again.
 */
export async function recoverRecordings(): Promise<void> {
  try {
    const lost = (await listUnsavedRecordings(currentAccountKey())).filter(({ id }) => !ownRecordings.has(id));
    for (const { video, startedAt } of lost) {
      if (await isStaged(video)) {
        await deleteStoredVideo(video);
        continue;
      }
      log.info('[Clips] saving a recording that was cut short', { bytes: video.size, startedAt });
      const path = await saveRecording(video, true);
      if (path) showToast('clips_recording_recovered', 'info', { autoClose: NOTICE_MS, action: showInFolder(path) });
    }
  } catch (failure) {
    log.error('[Clips] looking for unsaved recordings failed', failure);
  }
}
