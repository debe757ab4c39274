import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { readCaptureSettings } from '../captureSettings';
import { forgetFilm } from './RecordingKeeper';
import { stageFilm } from './stageFilm';

interface SaveOptions {
  /** Where the host already has it. */
  stagedPath?: string;
  /** The caller tells the person; otherwise the host does. */
  isAnnounced?: boolean;
  /** Takes away the copy that the page kept. */
  forget?: (film: Blob) => Promise<void>;
}

/** Puts a film into the folder of captures, without an editor. Answers its path, or null when it couldn't be written. */
export async function saveFilm(film: Blob, options: SaveOptions = {}): Promise<string | null> {
  const { stagedPath, isAnnounced, forget = forgetFilm } = options;
  try {
    const saved = await platform.screencapture.saveVideoToDefaultPath({
      sourcePath: stagedPath ?? (await stageFilm(film)),
      format: film.type.startsWith('video/mp4') ? 'mp4' : 'webm',
      filenameTemplate: readCaptureSettings().filenameTemplate,
      ...(isAnnounced && { cloudSave: true }),
    });
    if (!saved?.savedPath) throw new Error('no path');
    await forget(film);
    return saved.savedPath;
  } catch (failure) {
    log.error('[Clips] recording could not be saved', failure);
    return null;
  }
}
