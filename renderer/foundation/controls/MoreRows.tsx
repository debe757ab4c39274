import { useEffect, useEffectEvent, useRef } from 'react';
import { useIsNear } from './useIsNear';

/** Stands below a long list, and asks for its next part before the person gets there. */
export function MoreRows({ onNear, margin }: { onNear: () => void; margin?: number }) {
  const place = useRef<HTMLDivElement>(null);
  const isNear = useIsNear(place, margin);
  const ask = useEffectEvent(onNear);
  useEffect(() => {
    if (isNear) ask();
  }, [isNear]);
  return <div ref={place} style={{ flex: 'none', height: 1 }} />;
}
