/*
 * Builds what an editor window receives from the request that opens it. Optional fields are spread
 * in only when they hold a usable value, so an unused option leaves no key in the payload instead
 * of an undefined one.
 */
import type {
  ImageEditorPayload,
  ImageEditorRequest,
  VideoEditorPayload,
  VideoEditorRequest,
} from '../../../common/captureRecords';

function commonFields({ filenameTemplate, recorderEnabled, sendTo }: ImageEditorRequest | VideoEditorRequest) {
  return {
    filenameTemplate,
    ...(recorderEnabled === true && { recorderEnabled: true as const }),
    ...(sendTo && { sendTo }),
  };
}

/**
 * With `retryUpload` and a `savedPath`, an id of null gives `retryUpload: true`, but an id of 4
 * gives `cloudRecordingId: 4` alone.
 */
export function imagePayload(request: ImageEditorRequest, cloudRecordingId: number | null): ImageEditorPayload {
  const { image, format, title, copyOnSave, savedPath, retryUpload, marksAt } = request;
  return {
    kind: 'image',
    image,
    format,
    ...commonFields(request),
    ...(title !== undefined && { title }),
    ...(copyOnSave === true && { copyOnSave: true }),
    ...(savedPath && { savedPath }),
    ...(cloudRecordingId !== null && { cloudRecordingId }),
    ...(marksAt && { marksAt }),
    // An image that is already in the cloud needs no second upload.
    ...(retryUpload === true && savedPath && cloudRecordingId === null && { retryUpload: true }),
  };
}

/** `path` is separate, because the request may contain the recording itself instead of a path. */
export function videoPayload(request: VideoEditorRequest, path: string): VideoEditorPayload {
  // A duration of 0, below 0 or NaN is dropped, while an empty name stays as ''.
  const { name = '', mode = 'annotate', durationMs, retryUpload } = request;
  return {
    kind: 'video',
    path,
    name,
    mode,
    ...commonFields(request),
    ...(typeof durationMs === 'number' && durationMs > 0 && { durationMs }),
    ...(retryUpload === true && request.path && { retryUpload: true }),
  };
}
