import { RecorderApiError } from './RecorderApiError';
import type { Recording } from './recorderRecords';
import type { Token } from './recorderRequest';
import { recorderService } from './recorderService';

const GONE = [404, 410];

/** Returns a recording. Null when it is in the recycle bin or doesn't exist any more. */
export async function findRecording(token: Token, recordingId: number): Promise<Recording | null> {
  try {
    const recording = await recorderService.getRecording(token, recordingId);
    return recording.deleted ? null : recording;
  } catch (failure) {
    if (failure instanceof RecorderApiError && GONE.includes(failure.status ?? 0)) return null;
    throw failure;
  }
}
