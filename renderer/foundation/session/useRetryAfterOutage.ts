import { useEffect, useEffectEvent, useRef } from 'react';
import { useIsReachable } from './useIsReachable';

/**
 * Calls `onRetry` when an outage is over, so that the user doesn't have to retry. Every view that loads data should use
 * this hook.
 */
export function useRetryAfterOutage(onRetry: (() => void) | undefined): void {
  const isReachable = useIsReachable();
  const wasReachable = useRef(isReachable);
  const retry = useEffectEvent(() => onRetry?.());
  useEffect(() => {
    if (isReachable && !wasReachable.current) retry();
    wasReachable.current = isReachable;
  }, [isReachable]);
}
