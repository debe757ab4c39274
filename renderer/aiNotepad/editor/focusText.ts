import type { KeyboardEvent } from 'react';

/**
 * Moves the keyboard focus to the editable text in an element, at its last cursor position. Returns false when the
 * element has no editable text.
 */
export function focusTextIn(place: Element | null): boolean {
  const text = place?.querySelector<HTMLElement>('[contenteditable="true"]');
  text?.focus({ preventScroll: true });
  return Boolean(text);
}

/** Lets Ctrl+A select a read-only text. Outside of text fields, the app ignores this shortcut. */
export function selectReadText(event: KeyboardEvent<HTMLElement>): void {
  const text = event.currentTarget.querySelector('[role="textbox"][contenteditable="false"]');
  if (!text || !(event.ctrlKey || event.metaKey) || event.key.toLowerCase() !== 'a') return;
  event.preventDefault();
  getSelection()?.selectAllChildren(text);
}
