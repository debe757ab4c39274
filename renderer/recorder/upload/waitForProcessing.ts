import { log } from '../../foundation/log/log';
import type { RootState } from '../../foundation/store/store';
import { sleep } from '../../foundation/utils/timing';
import { recordingFinalStatus, type UploadRun } from '../captureUploadRuns';
import { sessionTokenOf } from '../recorderChecks';
import { selectRecorderRealtime } from '../recorderSelectors';
import { recorderService } from '../service/recorderService';
import { UploadFailedError } from './UploadSteps';

const LONGEST_WAIT_MS = 900_000;
const LOOK_EVERY_MS = 250;
const ASK_EVERY_MS = 3000;
/**
 * Milliseconds between two status requests while the push channel works. Longer than `ASK_EVERY_MS`, because the push
 * channel reports the status as well.
 */
const ASK_SELDOM_MS = 15_000;

async function askStatus(getState: () => RootState, recordingId: number) {
  try {
    return await recorderService.getStatus(sessionTokenOf(getState), recordingId);
  } catch (failure) {
    log.warn('[recorder/upload] status poll failed', failure);
    return null;
  }
}

/**
 * Resolves when the server has processed the recording, or when the upload was cancelled. Throws when the processing
 * has failed or takes longer than `LONGEST_WAIT_MS`.
 */
export async function waitForProcessing(getState: () => RootState, run: UploadRun, recordingId: number): Promise<void> {
  const askEvery = selectRecorderRealtime(getState()) ? ASK_SELDOM_MS : ASK_EVERY_MS;
  try {
    for (let waited = 0; waited < LONGEST_WAIT_MS; ) {
      const told = recordingFinalStatus.get(recordingId);
      if (told === 'ready' || run.cancelled) return;
      if (told === 'failed') throw new UploadFailedError('server');
      await sleep(LOOK_EVERY_MS);
      waited += LOOK_EVERY_MS;
      if (run.cancelled || waited % askEvery !== 0) continue;
      const response = await askStatus(getState, recordingId);
      if (response?.status === 'ready') return;
      if (response?.status === 'failed') {
        throw new UploadFailedError('server', undefined, response.error_message ?? undefined);
      }
    }
    throw new UploadFailedError('timeout');
  } finally {
    recordingFinalStatus.delete(recordingId);
  }
}
