import { stagedVideoName } from '../../../common/stagedVideo';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { forgetFilm, readFilm, recordingIdOf } from './keptRecordings';

const stagedPaths = new WeakMap<Blob, string>();

const nameOf = (film: Blob) => stagedVideoName(film.type, recordingIdOf(film));

/**
 * Writes a recording to a file of the host, and returns its path for an editor or a save. Then deletes the page's copy,
 * because the host reopens the file after a crash, and the recording would appear twice.
 */
export async function stageFilm(film: Blob): Promise<string> {
  const path = stagedPaths.get(film) ?? (await handOver(film));
  stagedPaths.set(film, path);
  await forgetFilm(film);
  return path;
}

async function handOver(film: Blob): Promise<string> {
  const name = nameOf(film);
  const href = URL.createObjectURL(await readFilm(film));
  const link = Object.assign(document.createElement('a'), { href, download: name });
  try {
    link.click();
    const staged = await platform.screencapture.stagedVideo({ name });
    if (!staged) throw new Error('the host took no recording');
    return staged.path;
  } finally {
    URL.revokeObjectURL(href);
  }
}

/**
 * True when an earlier run has already passed this recording to the host, but ended before it could delete the page's
 * copy.
 */
export async function isStaged(film: Blob): Promise<boolean> {
  try {
    return (await platform.screencapture.stagedVideo({ name: nameOf(film), isLeft: true })) !== null;
  } catch (failure) {
    log.warn('[screencapture/stageFilm]', failure);
    return false;
  }
}
