import type { SavedCapture } from '../../../common/captureRecords';
import type { UploadEntry } from '../../recorder/recorderSlice';

/** A capture on this device. Only files from drag and drop have a title. */
export type LocalCapture = SavedCapture & { title?: string };

type LocalUploadState =
  | { kind: 'none' }
  | { kind: 'active' | 'failed'; entry: UploadEntry }
  | { kind: 'uploaded'; entry?: UploadEntry; url: string };

/** Returns the ID of the recording in the library to which the capture was uploaded, or is being uploaded. */
export function recordingIdOf(
  { id, cloud }: Pick<LocalCapture, 'id' | 'cloud'>,
  uploads: Readonly<Record<string, UploadEntry>>,
): number | undefined {
  const upload = uploads[id];
  const isOnItsWay = upload && upload.phase !== 'failed' && upload.phase !== 'cancelled';
  return cloud?.recordingId ?? (isOnItsWay ? upload.recordingId : undefined);
}

export function localUploadState(
  { id, cloud }: Pick<LocalCapture, 'id' | 'cloud'>,
  uploads: Readonly<Record<string, UploadEntry>>,
): LocalUploadState {
  const entry = uploads[id];
  if (entry?.phase === 'done' && entry.url) return { kind: 'uploaded', entry, url: entry.url };
  if (entry?.phase === 'failed') return { kind: 'failed', entry };
  if (entry && entry.phase !== 'cancelled') return { kind: 'active', entry };
  return cloud?.url ? { kind: 'uploaded', url: cloud.url } : { kind: 'none' };
}
