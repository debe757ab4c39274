import { KV } from '../KV';
import { imageCacheMessageTypes } from './historyMessageTypes';
import type { ImageRequest } from './worker/ImageDownloadQueue';

const ASK_AGAIN_MS = 250;

/**
 * Requests an image from the worker, which adds it to the media cache. The page is rendered before the worker has
 * started, so the request may have to wait. Returns a function that cancels the waiting request.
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
