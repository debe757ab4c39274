import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { selectDomain, selectSessionId } from '../auth/authSelectors';
import { absoluteUrl, appendRequestToken } from '../foundation/addresses';
import { requestImage } from '../foundation/database/requestImage';
import { isTenantUrl } from '../foundation/isTenantUrl';
import { log } from '../foundation/log/log';
import { usePinnedMediaKey } from '../foundation/mediaCachePins';
import type { RootState } from '../foundation/store/store';

interface WantedImage {
  key: string | null | undefined;
  address: string | null | undefined;
  /** Text to log when the image is requested. */
  note?: string;
  /** True to load this image before all others. */
  isUrgent?: boolean;
}

/** True for an image that is already in memory and needs no request. */
const isLocal = (address: string | null | undefined) => /^(?:blob|data):/i.test(address ?? '');

/**
 * Returns an image from the cache, and loads it if it is missing. Undefined while the image is loading, empty when it
 * can't be loaded.
 */
export function useCachedImage({ key, address, note, isUrgent = false }: WantedImage): string | undefined {
  const cached = useSelector((state: RootState) => (key ? state.mediaCache[key] : undefined));
  const sessionId = useSelector(selectSessionId);
  const domain = useSelector(selectDomain);
  usePinnedMediaKey(key);
  const isHeld = Boolean(cached) || isLocal(address);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new log text must not request the image again
  useEffect(() => {
    if (isHeld || !key || !address) return;
    if (note) log.info(`${note} ${address.replace(/[?#].*$/s, '')}`);
    const url = absoluteUrl(address);
    const sameOrigin = isTenantUrl(url, domain);
    return requestImage({
      url: appendRequestToken(url, true, sessionId),
      sessionId,
      sameOrigin,
      key,
      type: 'attachment',
      ...(isUrgent ? { priority: true } : {}),
    });
  }, [isHeld, key, address, sessionId, domain, isUrgent]);
  return isLocal(address) ? (address ?? undefined) : cached;
}
