import { type FocusEvent, useState } from 'react';
import { whileNotWriting } from '../../foundation/meantInput/writing';

export const NOTE_ID = 'ai-section-note';

let awaitsWriteUp = () => false;

/** Who has the note written up sees that in its place, though they have the caret there: unless they go on there. */
export function awaitWriteUp(): void {
  awaitsWriteUp = whileNotWriting();
}

/** Whoever writes in the note keeps it when the outline, which takes its place, arrives. */
export function useHeldNote(isOutlineReady: boolean) {
  const [seen, setSeen] = useState({ isOutlineReady, isHeld: false });
  if (seen.isOutlineReady !== isOutlineReady) {
    const isWriting = !awaitsWriteUp() && Boolean(document.activeElement?.closest(`#${NOTE_ID}`));
    setSeen({ isOutlineReady, isHeld: isOutlineReady && isWriting });
  }
  function onBlur({ currentTarget, relatedTarget }: FocusEvent): void {
    // The window itself may have lost the focus, which comes back to the note.
    if (currentTarget.contains(relatedTarget) || !document.hasFocus()) return;
    if (seen.isHeld) setSeen({ ...seen, isHeld: false });
  }
  /** A click into the text says that they go on there, before the first letter does. */
  function onPointerDown(): void {
    awaitsWriteUp = () => false;
  }
  return { isHeld: seen.isHeld, onBlur, onPointerDown };
}
