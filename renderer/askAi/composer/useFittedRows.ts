import { type RefObject, useEffect, useLayoutEffect } from 'react';
import { fitQuestionBoxRows } from './fitQuestionBoxRows';

/** Keeps the question box as high as its text needs, whatever changes that: the words, its width, a font that comes late. */
export function useFittedRows(box: RefObject<HTMLTextAreaElement | null>, draft: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text decides how many lines there are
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
