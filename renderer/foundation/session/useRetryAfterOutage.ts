import { useEffect, useEffectEvent, useRef } from 'react';
import { useIsReachable } from './useIsReachable';

/** Nobody has to ask for what an outage alone has kept from them. Every view that could not read something calls it. */
export function useRetryAfterOutage(onRetry: (() => void) | undefined): void {
  const isReachable = useIsReachable();
  const wasReachable = useRef(isReachable);
  const retry = useEffectEvent(() => onRetry?.());
  useEffect(() => {
    if (isReachable && !wasReachable.current) retry();
    wasReachable.current = isReachable;
  }, [isReachable]);
}
