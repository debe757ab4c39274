import { log } from '../../foundation/log/log';
import { showToast } from '../../foundation/utils/showToast';
import { showInFolder } from '../captureSavedToast';
import { forgetRecording, listKeptRecordings } from './keptRecordings';
import { ownRecordings } from './RecordingKeeper';
import { saveFilm } from './saveFilm';

/** Saves what an earlier run of the application was recording when it ended. What can't be saved waits for the next. */
export async function recoverRecordings(): Promise<void> {
  try {
    const lost = (await listKeptRecordings()).filter(({ id }) => !ownRecordings.has(id));
    for (const { id, film, startedAt } of lost) {
      log.info('[Clips] saving a recording that was cut short', { bytes: film.size, startedAt });
      const path = await saveFilm(film, { isAnnounced: true, forget: () => forgetRecording(id) });
      if (path) showToast('clips_recording_recovered', 'info', { autoClose: false, action: showInFolder(path) });
    }
  } catch (failure) {
    log.error('[Clips] looking for unsaved recordings failed', failure);
  }
}
