import { useEffect, useEffectEvent, useRef } from 'react';
import { useIsNear } from '../../../recorder/chatCard/useIsNear';
import styles from './grids.module.css';

/** Stands below a long list, and asks for its next part before the person gets there. */
export function MoreCards({ onNear }: { onNear: () => void }) {
  const place = useRef<HTMLDivElement>(null);
  const isNear = useIsNear(place);
  const ask = useEffectEvent(onNear);
  useEffect(() => {
    if (isNear) ask();
  }, [isNear]);
  return <div ref={place} className={styles.next} />;
}
