import { useEffect, useRef, useState } from 'react';
import { log } from '../foundation/log/log';

export interface Reading<Answer> {
  answer: Answer | null;
  isLoading: boolean;
  /** Why the last reading failed. */
  failure: unknown;
  /** Reads, or reads again; gives the answer, or nothing when it failed or nobody waits for it any more. */
  start: () => Promise<Answer | undefined>;
  change: (change: (answer: Answer) => Answer) => void;
}

/** Something that a dialog reads from the server. An answer that comes after the dialog has gone is dropped. */
export function useReading<Answer>(tag: string, read: () => Promise<Answer>): Reading<Answer> {
  const [answer, setAnswer] = useState<Answer | null>(null);
  const [isLoading, setLoading] = useState(false);
  const [failure, setFailure] = useState<unknown>(null);
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  const start = async () => {
    setLoading(true);
    setFailure(null);
    try {
      const given = await read();
      if (!isShown.current) return undefined;
      setAnswer(given);
      setLoading(false);
      return given;
    } catch (error) {
      log.error(tag, error);
      if (!isShown.current) return undefined;
      setFailure(error);
      setLoading(false);
      return undefined;
    }
  };
  const change = (work: (held: Answer) => Answer) => setAnswer((held) => (held === null ? held : work(held)));
  return { answer, isLoading, failure, start, change };
}
