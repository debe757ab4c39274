import { stagedVideoName } from '../../../common/stagedVideo';
import { platform } from '../../foundation/platform/platform';

/** Brings a film into a file of the host, however large it is. Answers its path, which an editor or a save takes over. */
export async function stageFilm(film: Blob): Promise<string> {
  const name = stagedVideoName(film.type);
  const link = Object.assign(document.createElement('a'), { href: URL.createObjectURL(film), download: name });
  try {
    link.click();
    const staged = await platform.screencapture.stagedVideo({ name });
    if (!staged) throw new Error('the host took no recording');
    return staged.path;
  } finally {
    URL.revokeObjectURL(link.href);
  }
}
