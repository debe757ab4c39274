import type {
  ImageEditorPayload,
  ImageEditorRequest,
  VideoEditorPayload,
  VideoEditorRequest,
} from '../../../common/captureRecords';

/** What both kinds of editor are told; a flag is there only when it is set. */
function commonFields({ filenameTemplate, recorderEnabled, sendTo }: ImageEditorRequest | VideoEditorRequest) {
  return {
    filenameTemplate,
    ...(recorderEnabled === true && { recorderEnabled: true as const }),
    ...(sendTo && { sendTo }),
  };
}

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
    // A picture that is in the cloud has nothing to try again.
    ...(retryUpload === true && savedPath && cloudRecordingId === null && { retryUpload: true }),
  };
}

/** The path is that of the recording itself, staged or not. */
export function videoPayload(request: VideoEditorRequest, path: string): VideoEditorPayload {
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
