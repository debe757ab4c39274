import type { UploadEntry } from '../recorderSlice';

export interface RecorderUploadState {
  kind: 'none' | 'active' | 'failed' | 'uploaded';
  entry?: UploadEntry;
}

export const recorderUploadFailureText = (_entry: UploadEntry): string => '';

export function RecorderUploadStatus(_props: { status: RecorderUploadState }) {
  return null;
}
