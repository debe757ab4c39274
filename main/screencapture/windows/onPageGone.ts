import type { WebContents } from 'electron';

const ends = ['destroyed', 'render-process-gone', 'did-navigate'] as const;

/** Hears that a page can ask or answer no more: its window or process has ended, or shows another document. */
export function onPageGone(page: WebContents, run: () => void): () => void {
  for (const end of ends) page.on(end as 'destroyed', run);
  return () => {
    if (!page.isDestroyed()) for (const end of ends) page.off(end as 'destroyed', run);
  };
}
