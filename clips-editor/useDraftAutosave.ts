import { useEffect, useEffectEvent } from 'react';

/** Milliseconds between the last change and the storing of unsaved edits. */
const DRAFT_DELAY = 1000;

/**
 * Calls `onDraft` one second after the last change, and at once when the window closes. `draft` is null when there are
 * no unsaved edits.
 */
export function useDraftAutosave<Draft>(draft: Draft | null, onDraft: (draft: Draft) => void): void {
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
