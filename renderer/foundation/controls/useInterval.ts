import { useEffect, useEffectEvent } from 'react';

/** Runs `work` immediately and then every `everyMs` milliseconds, while `isWanted` is true. */
export function useInterval(isWanted: boolean, everyMs: number, work: () => void): void {
  const run = useEffectEvent(work);
  useEffect(() => {
    if (!isWanted) return;
    run();
    const timer = setInterval(() => run(), everyMs);
    return () => clearInterval(timer);
  }, [isWanted, everyMs]);
}

/** Runs `work` whenever the user returns to the window, while `isWanted` is true. */
export function useOnWindowFocus(isWanted: boolean, work: () => void): void {
  const run = useEffectEvent(work);
  useEffect(() => {
    if (!isWanted) return;
    const onFocus = () => run();
    window.addEventListener('focus', onFocus);
    return () => window.removeEventListener('focus', onFocus);
  }, [isWanted]);
}
