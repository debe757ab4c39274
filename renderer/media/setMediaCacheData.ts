import { imageCacheMessageTypes } from '../foundation/database/historyMessageTypes';
import { KV } from '../foundation/KV';
import { isMediaKeyPinned } from '../foundation/mediaCachePins';
import type { AppThunk } from '../foundation/store/store';
import { mediaCacheEvicted, setMediaCache } from './mediaCacheSlice';

const isPicture = (value: string | undefined) => value?.startsWith('blob:') === true;

interface EvictionOptions {
  maxPictures?: number;
  maxAvatars?: number;
  isPinned?: (key: string) => boolean;
}

/** Returns the keys of images to remove from a full cache: the oldest images that are not on screen. */
export function mediaKeysToEvict(
  cache: Readonly<Record<string, string>>,
  { maxPictures = 100, maxAvatars = 500, isPinned = isMediaKeyPinned }: EvictionOptions = {},
): string[] {
  const keys = Object.keys(cache);
  const beyond = (ofKind: string[], limit: number) =>
    ofKind.length > limit ? ofKind.filter((key) => !isPinned(key)).slice(0, ofKind.length - limit) : [];
  return [
    ...beyond(
      keys.filter((key) => isPicture(cache[key])),
      maxPictures,
    ),
    ...beyond(
      keys.filter((key) => !isPicture(cache[key])),
      maxAvatars,
    ),
  ];
}

/**
 * Adds a loaded image to the cache. If the cache is full, removes old images and lets the chat history worker free
 * their memory.
 */
export const setMediaCacheData =
  (entry: { key: string; value: string }): AppThunk =>
  (dispatch, getState) => {
    dispatch(setMediaCache(entry));
    const cache = getState().mediaCache;
    const evicted = mediaKeysToEvict(cache);
    if (evicted.length === 0) return;
    const urls = evicted.map((key) => cache[key]).filter(isPicture);
    dispatch(mediaCacheEvicted(evicted));
    if (urls.length > 0) {
      KV.chatHistoryWorker?.postMessage({ type: imageCacheMessageTypes.IMAGE_REVOKE_URLS, payload: { urls } });
    }
  };
