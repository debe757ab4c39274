import { stagedVideoName } from '../../../common/stagedVideo';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { forgetFilm, readFilm, recordingIdOf } from './keptRecordings';

const stagedPaths = new WeakMap<Blob, string>();

const nameOf = (film: Blob) => stagedVideoName(film.type, recordingIdOf(film));

/**
 * Brings a film into a file of the host, however large it is. Answers its path, which an editor or a save takes over. From
 * here on the film is the host's, which opens it after a crash: a copy that the page kept would come back as well.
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

/** Whether an earlier run had brought it there, and ended before it could forget its own copy. */
export async function isStaged(film: Blob): Promise<boolean> {
  try {
    return (await platform.screencapture.stagedVideo({ name: nameOf(film), isLeft: true })) !== null;
  } catch (failure) {
    log.warn('[screencapture/stageFilm]', failure);
    return false;
  }
}
