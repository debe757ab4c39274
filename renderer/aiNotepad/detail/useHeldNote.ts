import { type FocusEvent, useState } from 'react';

export const NOTE_ID = 'ai-section-note';

/** Whoever writes in the note keeps it when the outline, which takes its place, arrives. */
export function useHeldNote(isOutlineReady: boolean) {
  const [seen, setSeen] = useState({ isOutlineReady, isHeld: false });
  if (seen.isOutlineReady !== isOutlineReady) {
    const isWriting = Boolean(document.activeElement?.closest(`#${NOTE_ID}`));
    setSeen({ isOutlineReady, isHeld: isOutlineReady && isWriting });
  }
  function onBlur({ currentTarget, relatedTarget }: FocusEvent): void {
    // The window itself may have lost the focus, which comes back to the note.
    if (currentTarget.contains(relatedTarget) || !document.hasFocus()) return;
    if (seen.isHeld) setSeen({ ...seen, isHeld: false });
  }
  return { isHeld: seen.isHeld, onBlur };
}
