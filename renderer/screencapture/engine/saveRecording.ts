import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { readCaptureSettings } from '../captureSettings';
import { stageVideo } from './stageVideo';

/**
 * Saves a recording in the captures folder, without opening the editor. Returns its path, or null if that fails. The
 * host notifies the user. If `isAnnounced` is true, the caller does this instead.
 */
export async function saveRecording(video: Blob, isAnnounced = false): Promise<string | null> {
  try {
    const saved = await platform.screencapture.saveVideoToDefaultPath({
      sourcePath: await stageVideo(video),
      format: video.type.startsWith('video/mp4') ? 'mp4' : 'webm',
      filenameTemplate: readCaptureSettings().filenameTemplate,
      ...(isAnnounced && { cloudSave: true }),
    });
    if (!saved?.savedPath) throw new Error('no path');
    return saved.savedPath;
  } catch (failure) {
    log.error('[Clips] recording could not be saved', failure);
    return null;
  }
}
