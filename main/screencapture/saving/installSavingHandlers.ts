/*
 * Connects the pages' save and list requests to the code that writes and finds captures. A save
 * runs through the editor window manager, which supplies the callback that learns the target path
 * before the file is written. Afterwards the page is marked as saved and the user is told, unless
 * the cloud flow does that.
 */
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { CaptureKind } from '../../../common/captureRecords';
import { removeStaleTemporaryFiles } from '../../../common/host/replaceFile';
import { hostLog } from '../../hostLog';
import { handleCapture, noPayload } from '../captureHost';
import { getEditorWindowManager, markSaved } from '../editor/editorWindows';
import { isSaveImageRequest, isSaveVideoRequest } from '../payloadChecks';
import { addEditedCaptureEntry } from '../uploads/recorderIndex';
import { announceCaptureSaved } from './announceCaptureSaved';
import { defaultSaveDir } from './captureFolders';
import { listSavedCaptures } from './listSavedCaptures';
import { saveImage, saveVideo } from './saveCaptures';

/**
 * Called when a page has saved a capture. Tells the user where the file is. With `cloudSave`, the page or the upload
 * shows its own messages instead.
 */
export function onCaptureSaved(pageId: number, kind: CaptureKind, savedPath: string, cloudSave = false): void {
  // Marks the page in both cases, since `cloudSave` only affects the message.
  markSaved(pageId);
  if (!cloudSave) announceCaptureSaved(pageId, kind, savedPath);
}

export function installSavingHandlers(): void {
  const manager = getEditorWindowManager();
  // Not awaited, so the handlers are installed without waiting for the cleanup.
  void removeStaleTemporaryFiles(defaultSaveDir());
  handleCapture(
    channels.saveImageToDefaultPath,
    isSaveImageRequest,
    'Invalid save image payload',
    async (request, { sender }) => {
      const saved = await manager.save(sender.id, (onPlace) => saveImage(request, onPlace));
      const editor = manager.getPayloadFor(sender.id);
      // A screenshot with a cloud recording id that was saved under another path than its editor
      // holds is a new file, so it gets its own index entry. A failure is only logged, because the
      // image is already on the disk and the save has succeeded.
      if (editor?.kind === 'image' && editor.cloudRecordingId && saved.savedPath !== editor.savedPath)
        await addEditedCaptureEntry(saved.savedPath, editor.cloudRecordingId, editor.marksAt).catch((failure) =>
          hostLog.warn('[recorder] a screenshot of the library is not remembered', failure),
        );
      onCaptureSaved(sender.id, 'image', saved.savedPath, request.cloudSave);
      return saved;
    },
  );
  handleCapture(
    channels.saveVideoToDefaultPath,
    isSaveVideoRequest,
    'Invalid save video payload',
    async (request, { sender }) => {
      const saved = await manager.save(sender.id, (onPlace) => saveVideo(request, onPlace));
      onCaptureSaved(sender.id, 'video', saved.savedPath, request.cloudSave);
      return saved;
    },
  );
  handleCapture(channels.listSavedCaptures, noPayload, '', listSavedCaptures);
}
