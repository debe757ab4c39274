import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { hostLog } from '../../hostLog';
import { handleCapture } from '../captureHost';
import { getEditorWindowManager } from '../editor/editorWindows';
import { isSaveVideoThumbnailRequest, isTrimVideoRequest } from '../payloadTests';
import { onCaptureSaved } from '../saving/installSavingHandlers';
import { saveVideoThumbnail } from './clipThumbnails';
import { trimService } from './trimService';

export function installTrimHandlers(): void {
  handleCapture(
    channels.trimVideoToDefaultPath,
    isTrimVideoRequest,
    'Invalid trim video payload',
    async (request, { sender }) => {
      const answer = await getEditorWindowManager().save(sender.id, (onPlace) => trimService(request, onPlace));
      if (answer.savedPath) onCaptureSaved(sender.id, 'video', answer.savedPath, request.cloudSave);
      else hostLog.info('[IPC:trimVideo] fast path declined', answer.fallbackReason);
      return answer;
    },
  );
  handleCapture(
    channels.saveVideoThumbnail,
    isSaveVideoThumbnailRequest,
    'Invalid save video thumbnail payload',
    saveVideoThumbnail,
  );
}
