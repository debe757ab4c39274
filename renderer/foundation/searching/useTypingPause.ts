import { useCallback, useEffect, useRef } from 'react';

/**
 * The signal is aborted when the user types again or the view is removed, because the response is then no longer
 * needed.
 */
type Work = (signal: AbortSignal) => unknown;

/**
 * Returns a function that runs the latest `work` when the typing pauses. Without `work`, it only cancels the previous
 * one.
 */
export function useTypingPause(waitMs: number): (work?: Work, wait?: number) => void {
  const end = useRef(() => {});
  useEffect(() => () => end.current(), []);
  return useCallback(
    (work, wait = waitMs) => {
      end.current();
      if (!work) return;
      const life = new AbortController();
      const timer = wait > 0 ? setTimeout(() => work(life.signal), wait) : undefined;
      end.current = () => {
        clearTimeout(timer);
        life.abort();
      };
      if (!timer) work(life.signal);
    },
    [waitMs],
  );
}
