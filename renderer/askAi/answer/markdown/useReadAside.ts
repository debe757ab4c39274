import { startTransition, useEffect, useRef, useState } from 'react';
import type { TreeNode } from './tree';

/** A text that takes longer is made to take long. */
const PATIENCE_MS = 30_000;

interface Reading {
  text: string;
  /** Null when it can't be read. */
  tree: TreeNode | null;
}

/**
 * Has a text read while the page goes on, however long or hostile it is; gives nothing until that is done. A text that grows
 * is read again and again, and meanwhile the last reading of its beginning stands.
 */
export function useReadAside(text: string | null): Reading | null {
  const [last, setLast] = useState<Reading | null>(null);
  const stop = useRef<(() => void) | null>(null);
  useEffect(() => () => stop.current?.(), []);
  useEffect(() => {
    if (text === null || stop.current || last?.text === text) return;
    const worker = new Worker(new URL('./markdownWorker.ts', import.meta.url), { type: 'module', name: 'markdown' });
    const end = (tree: TreeNode | null) => {
      stop.current?.();
      startTransition(() => setLast({ text, tree }));
    };
    const timer = setTimeout(end, PATIENCE_MS, null);
    stop.current = () => {
      clearTimeout(timer);
      worker.terminate();
      stop.current = null;
    };
    worker.onmessage = ({ data }) => end(data);
    worker.onerror = () => end(null);
    worker.postMessage(text);
  }, [text, last]);
  return last && text?.startsWith(last.text) ? last : null;
}
