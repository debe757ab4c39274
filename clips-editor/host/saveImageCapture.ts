/*
 * Writes the exported image through the bridge, then reports the result and closes the window, in
 * that order. A failed clipboard copy is only logged, but a rejected `saveImage` ends the function
 * before the host is notified or the window closed.
 */
import type { AnnotationsSidecar } from '../../common/annotationsFile';
import type { ImageEditorPayload } from '../../common/captureRecords';
import type { ClipsEditorBridge } from '../../common/editorBridge';
import { editorLog } from '../editorLog';

export type SaveDestination = 'local' | 'cloud' | 'chat';

export const HOST_TAG = '[ClipsEditor]';

interface ImageSave {
  bridge: ClipsEditorBridge;
  payload: ImageEditorPayload;
  destination: SaveDestination;
  dataUrl: string;
  /**
   * Data for editing the annotations again later. Null leaves `annotations` out of the request.
   */
  sidecar: AnnotationsSidecar | null;
  isDirty: boolean;
  closeWindow: () => void;
}

async function refreshClipboard(bridge: ClipsEditorBridge, dataUrl: string): Promise<void> {
  try {
    await bridge.copyImage({ dataUrl });
  } catch (error) {
    editorLog.warn(HOST_TAG, 'could not copy the export to the clipboard', error);
  }
}

/**
 * Saves an edited image, tells the host whether to upload it or to send it to a chat, and closes the window. Returns
 * the file's path.
 */
export async function saveImageCapture(save: ImageSave): Promise<string> {
  const { bridge, payload, destination, dataUrl, sidecar, isDirty, closeWindow } = save;
  const { format, filenameTemplate, savedPath, cloudRecordingId, sendTo } = payload;
  // The file on disk can be uploaded as it is only if nothing was edited since it was written.
  // Otherwise the image is saved again below.
  if (destination === 'cloud' && payload.retryUpload && savedPath && !isDirty) {
    editorLog.info(HOST_TAG, 'Copy link — trying the failed upload again', savedPath);
    bridge.notifySaved({ uploadToRecorder: true, savedPath, kind: 'image' });
    closeWindow();
    return savedPath;
  }

  // biome-ignore lint/suspicious/noThenProperty: it is only written to the log
  const details = { format, then: destination, editable: sidecar !== null, inPlace: savedPath !== undefined };
  editorLog.info(HOST_TAG, 'Quick Save — saving image', { ...details, cloudRecordingId });
  if (payload.copyOnSave && destination !== 'cloud') await refreshClipboard(bridge, dataUrl);
  // An image that already has a cloud recording is treated as a cloud save even for the
  // destinations 'local' and 'chat', so that its recording is replaced.
  const isForCloud = destination === 'cloud' || cloudRecordingId !== undefined;
  const response = await bridge.saveImage({
    dataUrl,
    format,
    filenameTemplate,
    ...(isForCloud && { cloudSave: true }),
    ...(sidecar && { annotations: sidecar }),
    ...(savedPath && { replacePath: savedPath }),
  });
  const path = response?.savedPath ?? '';
  editorLog.info(HOST_TAG, 'image saved', { savedPath: path, editable: response?.editable });

  // False for other destinations, and spreading false below adds no fields.
  const sending = destination === 'chat' && { sendToChat: true as const, ...(sendTo && { sendTo }) };
  // Without a path there is nothing to upload or send, so the host gets a plain notification, as
  // it does for a local save.
  if (path && (isForCloud || sending)) {
    bridge.notifySaved({
      uploadToRecorder: isForCloud,
      ...sending,
      savedPath: path,
      kind: 'image',
      ...(cloudRecordingId !== undefined && { replaceRecordingId: cloudRecordingId }),
    });
  } else bridge.notifySaved();
  closeWindow();
  return path;
}
