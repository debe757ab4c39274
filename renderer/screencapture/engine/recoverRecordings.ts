import { keptAccount } from '../../composer/kept/keptDb';
import { log } from '../../foundation/log/log';
import { showToast } from '../../foundation/utils/showToast';
import { showInFolder } from '../captureSavedToast';
import { forgetFilm, listKeptRecordings } from './keptRecordings';
import { ownRecordings } from './RecordingKeeper';
import { saveFilm } from './saveFilm';
import { isStaged } from './stageFilm';

/** Long enough to go to the file; the library has it too. */
const NOTICE_MS = 20_000;

/** Saves what an earlier run of the application was recording when it ended. What can't be saved waits for the next. */
export async function recoverRecordings(): Promise<void> {
  try {
    const lost = (await listKeptRecordings(keptAccount())).filter(({ id }) => !ownRecordings.has(id));
    for (const { film, startedAt } of lost) {
      if (await isStaged(film)) {
        await forgetFilm(film);
        continue;
      }
      log.info('[Clips] saving a recording that was cut short', { bytes: film.size, startedAt });
      const path = await saveFilm(film, true);
      if (path) showToast('clips_recording_recovered', 'info', { autoClose: NOTICE_MS, action: showInFolder(path) });
    }
  } catch (failure) {
    log.error('[Clips] looking for unsaved recordings failed', failure);
  }
}
