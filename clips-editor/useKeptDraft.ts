import { useEffect, useEffectEvent } from 'react';

/** Drawing and cutting go on meanwhile. */
const DRAFT_DELAY = 1000;

/** Hands over unsaved edits a moment after each change, and at once when the window goes. Null when there are none. */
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
