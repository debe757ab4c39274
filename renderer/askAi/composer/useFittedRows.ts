import { type RefObject, useEffect, useLayoutEffect } from 'react';
import { fitQuestionBoxRows } from './fitQuestionBoxRows';

/** Keeps the height of the question field up to date when its text or width changes, and when the fonts have loaded. */
export function useFittedRows(box: RefObject<HTMLTextAreaElement | null>, draft: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new draft may need another number of lines
  useLayoutEffect(() => {
    if (box.current) fitQuestionBoxRows(box.current);
  }, [draft, box]);
  useEffect(() => {
    const element = box.current;
    if (!element) return;
    let width = element.clientWidth;
    const observer = new ResizeObserver(() => {
      if (element.clientWidth === width) return;
      width = element.clientWidth;
      fitQuestionBoxRows(element);
    });
    observer.observe(element);
    void document.fonts?.ready.then(() => element.isConnected && fitQuestionBoxRows(element));
    return () => observer.disconnect();
  }, [box]);
}
