import { useEffect, useEffectEvent } from 'react';

/** Milliseconds without a change, after which unsaved edits are stored. */
const DRAFT_DELAY = 1000;

/**
 * Calls `onDraft` shortly after each change, and at once when the window closes. `draft` is null when there are no
 * unsaved edits.
 */
export function useKeptDraft<Draft>(draft: Draft | null, onDraft: (draft: Draft) => void): void {
  const keep = useEffectEvent(onDraft);
  useEffect(() => {
    if (!draft) return;
    const keepNow = () => {
      stopWaiting();
      keep(draft);
    };
    const timer = setTimeout(keepNow, DRAFT_DELAY);
    addEventListener('pagehide', keepNow);
    const stopWaiting = () => {
      clearTimeout(timer);
      removeEventListener('pagehide', keepNow);
    };
    return stopWaiting;
  }, [draft]);
}
