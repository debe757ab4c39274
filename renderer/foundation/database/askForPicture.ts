import { KV } from '../KV';
import { imageCacheMessageTypes } from './historyMessageTypes';
import type { PictureRequest } from './worker/ImageDownloadQueue';

const WORKER_START_MS = 1000;

/**
 * Asks the picture worker, whose answer comes into the media cache; it ignores what it already fetches. Answers what takes
 * the question back while it waits for the worker: the page draws before that has started.
 */
export function askForPicture(payload: PictureRequest): () => void {
  const ask = () => KV.chatHistoryWorker?.postMessage({ type: imageCacheMessageTypes.IMAGE_CACHE_SET_DATA, payload });
  if (KV.chatHistoryWorker) {
    ask();
    return () => {};
  }
  const timer = setTimeout(ask, WORKER_START_MS);
  return () => clearTimeout(timer);
}
