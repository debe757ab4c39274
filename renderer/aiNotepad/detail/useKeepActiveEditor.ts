import { useEffect, useState } from 'react';
import { whenPointerRests } from '../../foundation/inputGuard/pointerActivity';
import { isTextField, whileNotWriting } from '../../foundation/inputGuard/writing';

export const NOTE_ID = 'ai-section-note';

/** Places from which the user usually returns to the text. */
const SHORT_VISITS = `#${NOTE_ID}, article > header, [role="menu"], [role="dialog"]`;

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
    const { activeElement: focused } = document;
    const isWriting = !awaitsWriteUp() && Boolean(focused?.closest(`#${NOTE_ID}`));
    // After renaming the note, the user continues in its text, but the AI's outline may still be read-only.
    const isRenaming = isTextField(focused) && Boolean(focused?.closest('article > header'));
    setSeen({ isOutlineReady, isHeld: isOutlineReady && (isWriting || isRenaming) });
  }
  const { isHeld } = seen;
  useEffect(() => {
    if (!isHeld) return undefined;
    let cancel = () => {};
    const showOutline = () => {
      // Text that the user has just selected, for example in the summary, must not disappear either.
      const isAway = document.hasFocus() && !document.activeElement?.closest(SHORT_VISITS);
      if (isAway && getSelection()?.isCollapsed !== false) setSeen((now) => ({ ...now, isHeld: false }));
    };
    // Waits until the mouse rests. Otherwise, the outline would move the button that the user is just clicking, and their
    // click would do nothing.
    const showSoon = () => {
      cancel();
      cancel = whenPointerRests(showOutline);
    };
    // Checks again after each step, because the user may turn to something else only after a visit to the title.
    for (const step of ['focusout', 'pointerup']) document.addEventListener(step, showSoon);
    return () => {
      cancel();
      for (const step of ['focusout', 'pointerup']) document.removeEventListener(step, showSoon);
    };
  }, [isHeld]);
  /** A click into the text means that the user wants to continue typing, so the AI's outline must wait. */
  function onPointerDown(): void {
    awaitsWriteUp = () => false;
  }
  return { isHeld, onPointerDown };
}
