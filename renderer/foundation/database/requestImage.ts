import { KV } from '../KV';
import { imageCacheMessageTypes } from './historyMessageTypes';
import type { ImageRequest } from './worker/ImageDownloadQueue';

const ASK_AGAIN_MS = 250;

/**
 * Asks the worker to load an image into the media cache, and waits if the worker hasn't started yet. Returns a function
 * that cancels a waiting request.
 */
export function requestImage(payload: ImageRequest): () => void {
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
