import { useEffect, useRef, useState } from 'react';
import { log } from '../foundation/log/log';

export interface DialogData<Result> {
  result: Result | null;
  isLoading: boolean;
  /** Error of the last request, or null. */
  failure: unknown;
  /**
   * Loads or reloads the data. Resolves with undefined after an error, or if the dialog was closed during the request.
   */
  start: () => Promise<Result | undefined>;
  change: (change: (result: Result) => Result) => void;
}

/** Loads data for a dialog. A response that arrives after the dialog was closed is ignored. */
export function useDialogData<Result>(tag: string, read: () => Promise<Result>): DialogData<Result> {
  const [result, setResult] = useState<Result | null>(null);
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
      setResult(given);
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
  const change = (work: (held: Result) => Result) => setResult((held) => (held === null ? held : work(held)));
  return { result, isLoading, failure, start, change };
}
