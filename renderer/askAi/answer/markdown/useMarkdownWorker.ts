import { startTransition, useEffect, useRef, useState } from 'react';
import type { TreeNode } from './tree';

/**
 * Time limit for parsing a text, in milliseconds. A text that takes longer was probably made to block the app, so it is
 * shown unformatted.
 */
const PATIENCE_MS = 30_000;

interface Reading {
  text: string;
  /** Null when the text could not be parsed. */
  tree: TreeNode | null;
}

/**
 * Parses a text in a worker, so that a long or malicious text can't block the page. While the text grows, returns the
 * previous result until the next one is ready.
 */
export function useMarkdownWorker(text: string | null): Reading | null {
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
