/*
 * Translates upload errors in two stages: from a service error to a general failure reason, and
 * from a stored reason to the smaller set for the toast.
 */
import type { UploadFailureReason } from '../../../common/captureRecords';
import type { UploadEntry, UploadFailure } from '../recorderSlice';
import { RecorderApiError } from '../service/RecorderApiError';

const HTTP_TOO_LARGE = 413;
const HTTP_UNSUPPORTED_MEDIA = 415;

export function uploadFailureReason(error: unknown): UploadFailure {
  if (!(error instanceof RecorderApiError)) return 'network';
  const { code, status = 0 } = error;
  if (code === 'unsupported_media_type' || status === HTTP_UNSUPPORTED_MEDIA) return 'format';
  if (code === 'file_too_large' || status === HTTP_TOO_LARGE) return 'too_large';
  if (code === 'insufficient_permissions' || code === 'forbidden') return 'auth';
  // Reached after the specific cases, so 413 has already become `too_large`. A 404 gives `server`,
  // while 503 or a missing status, counted as 0, gives `network`.
  return status >= 400 && status < 500 ? 'server' : 'network';
}

/** Converts the reason of a failed upload to one that the upload toast can show. */
export function quickSaveFailureReason(reason: UploadEntry['reason']): UploadFailureReason {
  if (reason === 'too_large') return 'size';
  return !reason || reason === 'cancelled' ? 'network' : reason;
}
