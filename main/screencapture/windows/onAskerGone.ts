import type { WebContents } from 'electron';
import { whenSignedOut } from '../../signedInPerson';

const ends = ['destroyed', 'render-process-gone', 'did-navigate'] as const;

/**
 * Hears that nobody is there any more for what a page has asked: its window or process has ended, it shows another
 * document, or its person has signed out.
 */
export function onAskerGone(page: WebContents, run: () => void): () => void {
  for (const end of ends) page.on(end as 'destroyed', run);
  const stopWatchingPerson = whenSignedOut(run);
  return () => {
    stopWatchingPerson();
    if (!page.isDestroyed()) for (const end of ends) page.off(end as 'destroyed', run);
  };
}
