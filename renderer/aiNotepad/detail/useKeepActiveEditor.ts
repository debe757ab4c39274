import { type FocusEvent, useState } from 'react';
import { whenPointerRests } from '../../foundation/inputGuard/pointerActivity';
import { whileNotWriting } from '../../foundation/inputGuard/writing';

export const NOTE_ID = 'ai-section-note';

const CONTINUED = `#${NOTE_ID}, article > header, [role="menu"], [role="dialog"]`;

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
  /**
   * Shows the outline once the mouse rests. Otherwise, it would move the button that the user is just clicking, and their
   * click would do nothing.
   */
  function onBlur({ currentTarget, relatedTarget }: FocusEvent): void {
    if (!seen.isHeld || currentTarget.contains(relatedTarget)) return;
    whenPointerRests(() => {
      // The user will probably continue the text after a look at another window, a menu, a dialog or the title.
      const isAway = document.hasFocus() && !document.activeElement?.closest(CONTINUED);
      if (isAway && getSelection()?.isCollapsed !== false) setSeen((now) => ({ ...now, isHeld: false }));
    });
  }
  /** A click into the text means that the user wants to continue typing, so the AI's outline must wait. */
  function onPointerDown(): void {
    awaitsWriteUp = () => false;
  }
  return { isHeld: seen.isHeld, onBlur, onPointerDown };
}
