import { stagedVideoName } from '../../../common/stagedVideo';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { deleteStoredVideo, readVideo, recordingIdOf } from './unsavedRecordings';

const stagedPaths = new WeakMap<Blob, string>();

const nameOf = (video: Blob) => stagedVideoName(video.type, recordingIdOf(video));

/**
 * Hands a recording over to the host, and returns the path of the host's file. The page's copy is deleted, because the
 * recording would otherwise appear twice after a crash.
 */
export async function stageVideo(video: Blob): Promise<string> {
  const path = stagedPaths.get(video) ?? (await handOver(video));
  stagedPaths.set(video, path);
  await deleteStoredVideo(video);
  return path;
}

async function handOver(video: Blob): Promise<string> {
  const name = nameOf(video);
  const href = URL.createObjectURL(await readVideo(video));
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
export async function isStaged(video: Blob): Promise<boolean> {
  try {
    return (await platform.screencapture.stagedVideo({ name: nameOf(video), isLeft: true })) !== null;
  } catch (failure) {
    log.warn('[screencapture/stageVideo]', failure);
    return false;
  }
}
