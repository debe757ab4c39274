import type { AnnotationsSidecar } from '../../../common/annotationsFile';
import type { AppThunk } from '../../foundation/store/store';
import type { Recording } from '../service/recorderRecords';

export interface CloudAnnotations {
  recording: Recording;
  bundle: AnnotationsSidecar;
}

export const fetchCloudAnnotationsAsync =
  (_recordingId: number): AppThunk<Promise<CloudAnnotations | null>> =>
  async () =>
    null;
