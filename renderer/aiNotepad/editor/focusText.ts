import { selectText } from '../../foundation/inputGuard/selectText';

/**
 * Moves the keyboard focus to the editable text in an element, at its last cursor position. Returns false when the
 * element has no editable text.
 */
export function focusTextIn(place: Element | null): boolean {
  const text = place?.querySelector<HTMLElement>('[contenteditable="true"]');
  text?.focus({ preventScroll: true });
  return Boolean(text);
}

/** Lets Ctrl+A select a read-only note. */
export const selectReadText = selectText('[role="textbox"][contenteditable="false"]');
