import type { RootState } from '../foundation/store/store';
import type { UploadEntry } from './recorderSlice';

export const isPermissionMissing = (status: unknown): boolean =>
  status === 'denied' || status === 'not-determined' || status === 'restricted';

export const isPositiveInteger = (value: unknown): value is number => Number.isInteger(value) && (value as number) > 0;

/**
 * Returns the ID of the uploaded recording. Undefined while the file is not uploaded yet, null when the upload has
 * failed or was cancelled.
 */
export function uploadedRecordingIdOf(upload: UploadEntry | undefined): number | null | undefined {
  if (upload?.phase === 'failed' || upload?.phase === 'cancelled') return null;
  return upload?.phase === 'processing' || upload?.phase === 'done' ? upload.recordingId : undefined;
}

export const sessionTokenOf = (getState: () => RootState): string => getState().auth.sessionId ?? '';
