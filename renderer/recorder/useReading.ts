import { useEffect, useRef, useState } from 'react';
import { log } from '../foundation/log/log';

export interface Reading<Answer> {
  answer: Answer | null;
  isLoading: boolean;
  /** Error of the last request, or null. */
  failure: unknown;
  /**
   * Loads the data, or loads it again. Returns undefined when that failed or when the dialog was closed in the
   * meantime.
   */
  start: () => Promise<Answer | undefined>;
  change: (change: (answer: Answer) => Answer) => void;
}

/** Loads data for a dialog. A response that arrives after the dialog was closed is ignored. */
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
