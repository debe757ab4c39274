import { KV } from '../KV';
import { imageCacheMessageTypes } from './historyMessageTypes';
import type { PictureRequest } from './worker/ImageDownloadQueue';

const ASK_AGAIN_MS = 250;

/**
 * Asks the picture worker, whose answer comes into the media cache; it ignores what it already fetches. Answers what takes
 * the question back while it waits for the worker: the page draws before that has started.
 */
export function askForPicture(payload: PictureRequest): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const ask = () => {
    const { chatHistoryWorker } = KV;
    if (chatHistoryWorker)
      chatHistoryWorker.postMessage({ type: imageCacheMessageTypes.IMAGE_CACHE_SET_DATA, payload });
    else timer = setTimeout(ask, ASK_AGAIN_MS);
  };
  ask();
  return () => clearTimeout(timer);
}
