import { stagedVideoName } from '../../../common/stagedVideo';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { forgetFilm, readFilm, recordingIdOf } from './keptRecordings';

const stagedPaths = new WeakMap<Blob, string>();

const nameOf = (film: Blob) => stagedVideoName(film.type, recordingIdOf(film));

/**
 * Hands a recording over to the host, which writes it to a file, and returns the file's path. Then deletes the page's
 * copy. After a crash, the host reopens the file, and the recording would otherwise appear twice.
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

/** True when the host already has this recording, because the app closed before the page could delete its own copy. */
export async function isStaged(film: Blob): Promise<boolean> {
  try {
    return (await platform.screencapture.stagedVideo({ name: nameOf(film), isLeft: true })) !== null;
  } catch (failure) {
    log.warn('[screencapture/stageFilm]', failure);
    return false;
  }
}
