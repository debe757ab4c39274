import { type FocusEvent, useState } from 'react';
import { whileNotWriting } from '../../foundation/inputGuard/writing';

export const NOTE_ID = 'ai-section-note';

let awaitsWriteUp = () => false;

/**
 * Call this when the user asks the AI to rewrite the note. Otherwise, the AI's outline wouldn't replace an editor that
 * has the keyboard focus. The editor still stays if the user types or clicks in the text meanwhile.
 */
export function allowEditorReplacement(): void {
  awaitsWriteUp = whileNotWriting();
}

/** Keeps the editor while the user is typing in it, even if the AI's outline is ready to replace it. */
export function useKeepActiveEditor(isOutlineReady: boolean) {
  const [seen, setSeen] = useState({ isOutlineReady, isHeld: false });
  if (seen.isOutlineReady !== isOutlineReady) {
    const isWriting = !awaitsWriteUp() && Boolean(document.activeElement?.closest(`#${NOTE_ID}`));
    setSeen({ isOutlineReady, isHeld: isOutlineReady && isWriting });
  }
  function onBlur({ currentTarget, relatedTarget }: FocusEvent): void {
    // Keeps the editor if the user has only switched to another window, because the focus will return to the text.
    if (currentTarget.contains(relatedTarget) || !document.hasFocus()) return;
    if (seen.isHeld) setSeen({ ...seen, isHeld: false });
  }
  /** A click into the text means that the user wants to continue typing, so the AI's outline must wait. */
  function onPointerDown(): void {
    awaitsWriteUp = () => false;
  }
  return { isHeld: seen.isHeld, onBlur, onPointerDown };
}
