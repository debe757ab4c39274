import type { WebContents } from 'electron';
import { whenSignedOut } from '../../signedInUserKey';

const ends = ['destroyed', 'render-process-gone', 'did-navigate'] as const;

/**
 * Calls `run` when the page has closed, crashed or navigated away, or when the user has signed out. Returns a function
 * that stops watching.
 */
export function onRequesterGone(page: WebContents, run: () => void): () => void {
  for (const end of ends) page.on(end as 'destroyed', run);
  const stopWatchingPerson = whenSignedOut(run);
  return () => {
    stopWatchingPerson();
    if (!page.isDestroyed()) for (const end of ends) page.off(end as 'destroyed', run);
  };
}
