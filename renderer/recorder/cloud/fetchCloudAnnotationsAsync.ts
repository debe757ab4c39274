import { type AnnotationsSidecar, annotationsSavedAt, parseAnnotationsSidecar } from '../../../common/annotationsFile';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { sleep } from '../../foundation/utils/timing';
import { sessionTokenOf } from '../recorderChecks';
import { recorderErrorMessage } from '../recorderLabels';
import type { Recording } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';

export interface CloudAnnotations {
  recording: Recording;
  bundle: AnnotationsSidecar;
}

export const UNAVAILABLE = 'recorder_annotations_unavailable';
const LONGEST_LOOK_MS = 3000;

/**
 * Loads a screenshot's annotations and its original image from the library. After an error, shows a toast and returns
 * null.
 */
export const fetchCloudAnnotationsAsync =
  (recordingId: number): AppThunk<Promise<CloudAnnotations | null>> =>
  async (_dispatch, getState) => {
    const token = sessionTokenOf(getState);
    if (!token) return null;
    const stillSignedIn = whileSignedIn(getState);
    try {
      const recording = await recorderService.getRecording(token, recordingId);
      if (!recording.annotations_url) {
        showToast(UNAVAILABLE, 'warning');
        return null;
      }
      const text = await platform.recorderBridge.fetchAnnotationsBundle(recording.annotations_url);
      if (!stillSignedIn()) return null;
      const bundle = text ? parseAnnotationsSidecar(text) : null;
      if (bundle) {
        log.info('[recorder/annotations] bundle fetched', { recordingId, ops: bundle.ops.length });
        return { recording, bundle };
      }
      showToast(UNAVAILABLE, 'error');
    } catch (failure) {
      log.error('[recorder/annotations] detail failed', failure);
      if (stillSignedIn()) showToast(recorderErrorMessage(failure) ?? UNAVAILABLE, 'error');
    }
    return null;
  };

/**
 * Tells which version of a screenshot this device has. `marksAt` is the time at which its annotations were saved, and
 * `uploadedAt` the time at which this device uploaded it.
 */
export interface KnownAnnotations {
  marksAt?: string;
  uploadedAt?: string;
}

/**
 * True when the annotations in the library differ from those on this device. If `marksAt` is unknown, they count as
 * different when they were saved after this device's upload.
 */
export const areAnnotationsDifferent = (savedAt: string, { marksAt, uploadedAt = '' }: KnownAnnotations): boolean =>
  marksAt ? savedAt !== marksAt : Date.parse(savedAt) > Date.parse(uploadedAt);

/**
 * Loads a screenshot's annotations from the library. Returns null if they are the same as on this device, or after an
 * error. An error does no harm, because the upload compares the annotations again before it replaces them.
 */
export const fetchNewerAnnotationsAsync =
  (recordingId: number, known: KnownAnnotations): AppThunk<Promise<CloudAnnotations | 'unreadable' | null>> =>
  async (_dispatch, getState) => {
    const token = sessionTokenOf(getState);
    if (!token) return null;
    const stillSignedIn = whileSignedIn(getState);
    const look = async () => {
      const recording = await recorderService.getRecording(token, recordingId);
      const { has_annotations, annotations_url: address, deleted } = recording;
      if (!has_annotations || !address || deleted) return null;
      const text = await platform.recorderBridge.fetchAnnotationsBundle(address);
      const savedAt = text && annotationsSavedAt(text);
      if (!savedAt || !areAnnotationsDifferent(savedAt, known) || !stillSignedIn()) return null;
      const bundle = parseAnnotationsSidecar(text);
      return bundle ? { recording, bundle } : 'unreadable';
    };
    try {
      return await Promise.race([look(), sleep(LONGEST_LOOK_MS).then(() => null)]);
    } catch (failure) {
      log.warn('[recorder/annotations] the library could not be asked', failure);
      return null;
    }
  };
