import { useCallback, useEffect, useRef } from 'react';

/** Its signal ends with the next letter, or with the view: what is answered later belongs to an older text. */
type Work = (signal: AbortSignal) => unknown;

/** Does the newest of what it is given once the typing pauses; nothing, when it is given nothing. */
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
