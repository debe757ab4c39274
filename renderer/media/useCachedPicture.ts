import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { selectDomain, selectSessionId } from '../auth/authSelectors';
import { absoluteUrl, appendRequestToken } from '../foundation/addresses';
import { askForPicture } from '../foundation/database/askForPicture';
import { isTenantUrl } from '../foundation/isTenantUrl';
import { log } from '../foundation/log/log';
import { usePinnedMediaKey } from '../foundation/mediaCachePins';
import type { RootState } from '../foundation/store/store';

interface WantedPicture {
  /** Under which the media cache holds it. */
  key: string | null | undefined;
  address: string | null | undefined;
  /** What the log says of it. */
  note?: string;
  /** Before all others. */
  isUrgent?: boolean;
}

/** Of the person's own machine: nobody needs to be asked for it. */
const isLocal = (address: string | null | undefined) => /^(?:blob|data):/i.test(address ?? '');

/**
 * A picture from the page's cache, which stays there as long as it is shown. It is fetched where it is missing: undefined
 * until it is there, empty when it can't be had.
 */
export function useCachedPicture({ key, address, note, isUrgent = false }: WantedPicture): string | undefined {
  const cached = useSelector((state: RootState) => (key ? state.mediaCache[key] : undefined));
  const sessionId = useSelector(selectSessionId);
  const domain = useSelector(selectDomain);
  usePinnedMediaKey(key);
  const isHeld = Boolean(cached) || isLocal(address);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other words in the log are no reason to ask again
  useEffect(() => {
    if (isHeld || !key || !address) return;
    if (note) log.info(`${note} ${address.replace(/[?#].*$/s, '')}`);
    const url = absoluteUrl(address);
    const sameOrigin = isTenantUrl(url, domain);
    return askForPicture({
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
