import { useEffect, useEffectEvent, useRef } from 'react';
import { useIsNear } from './useIsNear';

/**
 * An invisible element below a long list. It requests the next rows before the user reaches the end, but only once, so
 * it needs a new `key` after each request.
 */
export function MoreRows({ onNear, margin }: { onNear: () => void; margin?: number }) {
  const place = useRef<HTMLDivElement>(null);
  const isNear = useIsNear(place, margin);
  const ask = useEffectEvent(onNear);
  useEffect(() => {
    if (isNear) ask();
  }, [isNear]);
  return <div ref={place} style={{ flex: 'none', height: 1 }} />;
}
