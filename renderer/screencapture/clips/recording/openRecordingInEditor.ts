import type { SendTarget } from '../../../../common/captureRecords';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { saveRecording } from '../../engine/saveRecording';
import { stageVideo } from '../../engine/stageVideo';

interface HandOver {
  filenameTemplate: string;
  durationMs: number;
  sendTo: SendTarget | null;
  recorderEnabled: boolean;
}

/**
 * Opens a recording in the editor. If that fails, saves it in the captures folder. Returns `kept` if saving fails too,
 * so that the caller can try again later.
 */
export async function openRecordingInEditor(video: Blob, options: HandOver): Promise<'opened' | 'saved' | 'kept'> {
  const { filenameTemplate, durationMs, sendTo, recorderEnabled } = options;
  try {
    await platform.screencapture.openVideoEditor({
      path: await stageVideo(video),
      name: '',
      filenameTemplate,
      ...(sendTo && { sendTo }),
      ...(durationMs > 0 && { durationMs }),
      ...(recorderEnabled && { recorderEnabled }),
    });
    return 'opened';
  } catch (failure) {
    log.error('[Clips] open recording in editor window failed', failure);
    return (await saveRecording(video)) ? 'saved' : 'kept';
  }
}
