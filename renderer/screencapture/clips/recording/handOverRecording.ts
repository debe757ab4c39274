import type { SendTarget } from '../../../../common/captureRecords';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { saveFilm } from '../../engine/saveFilm';
import { stageFilm } from '../../engine/stageFilm';

interface HandOver {
  filenameTemplate: string;
  durationMs: number;
  sendTo: SendTarget | null;
  recorderEnabled: boolean;
}

/**
 * Opens a finished recording in the editor. When that can't be, it goes into the folder of captures; "kept" says that not
 * even this was possible, and nobody has the film but the page.
 */
export async function handOverRecording(film: Blob, options: HandOver): Promise<'opened' | 'saved' | 'kept'> {
  const { filenameTemplate, durationMs, sendTo, recorderEnabled } = options;
  try {
    await platform.screencapture.openVideoEditor({
      path: await stageFilm(film),
      name: '',
      filenameTemplate,
      ...(sendTo && { sendTo }),
      ...(durationMs > 0 && { durationMs }),
      ...(recorderEnabled && { recorderEnabled }),
    });
    return 'opened';
  } catch (failure) {
    log.error('[Clips] open recording in editor window failed', failure);
    return (await saveFilm(film)) ? 'saved' : 'kept';
  }
}
