import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { readCaptureSettings } from '../captureSettings';
import { forgetFilm } from './RecordingKeeper';

export const bytesOf = async (film: Blob): Promise<Uint8Array> => new Uint8Array(await film.arrayBuffer());

/** Writes a film into the folder of captures, without an editor. Answers its path, or null when it couldn't be written. */
export async function saveFilm(film: Blob, forget = forgetFilm): Promise<string | null> {
  try {
    const saved = await platform.screencapture.saveVideoToDefaultPath({
      buffer: await bytesOf(film),
      format: film.type.startsWith('video/mp4') ? 'mp4' : 'webm',
      filenameTemplate: readCaptureSettings().filenameTemplate,
    });
    if (!saved?.savedPath) throw new Error('no path');
    await forget(film);
    return saved.savedPath;
  } catch (failure) {
    log.error('[Clips] recording could not be saved', failure);
    return null;
  }
}
