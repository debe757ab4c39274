/*
 * Connects the trim and thumbnail channels to their services. A trim runs through the editor
 * window manager, which supplies the `onPlace` callback that trimService awaits just before the
 * file gets its final name.
 */
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { hostLog } from '../../hostLog';
import { handleCapture } from '../captureHost';
import { getEditorWindowManager } from '../editor/editorWindows';
import { isSaveVideoThumbnailRequest, isTrimVideoRequest } from '../payloadChecks';
import { onCaptureSaved } from '../saving/installSavingHandlers';
import { saveVideoThumbnail } from './clipThumbnails';
import { trimService } from './trimService';

export function installTrimHandlers(): void {
  handleCapture(
    channels.trimVideoToDefaultPath,
    isTrimVideoRequest,
    'Invalid trim video payload',
    async (request, { sender }) => {
      const result = await getEditorWindowManager().save(sender.id, (onPlace) => trimService(request, onPlace));
      // Only a result with a path is announced as a saved capture. A declined trim isn't an error:
      // it is logged, and its reason goes back to the sender.
      if (result.savedPath) onCaptureSaved(sender.id, 'video', result.savedPath, request.cloudSave);
      else hostLog.info('[IPC:trimVideo] fast path declined', result.fallbackReason);
      return result;
    },
  );
  handleCapture(
    channels.saveVideoThumbnail,
    isSaveVideoThumbnailRequest,
    'Invalid save video thumbnail payload',
    saveVideoThumbnail,
  );
}
