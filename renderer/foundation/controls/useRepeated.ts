import { useEffect, useEffectEvent } from 'react';

/** Does the work at once and again after each span, while it is wanted. */
export function useRepeated(isWanted: boolean, everyMs: number, work: () => void): void {
  const run = useEffectEvent(work);
  useEffect(() => {
    if (!isWanted) return;
    run();
    const timer = setInterval(() => run(), everyMs);
    return () => clearInterval(timer);
  }, [isWanted, everyMs]);
}

/** Does the work whenever the person comes back to the window, while it is wanted. */
export function useOnReturn(isWanted: boolean, work: () => void): void {
  const run = useEffectEvent(work);
  useEffect(() => {
    if (!isWanted) return;
    const onFocus = () => run();
    window.addEventListener('focus', onFocus);
    return () => window.removeEventListener('focus', onFocus);
  }, [isWanted]);
}
